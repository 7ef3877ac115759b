/*
 * Lets the user tick survey points, while the selection itself belongs to the caller and only the
 * search text is kept here. A tap on a row and the buttons for all or none each build a new set of
 * ids and hand it up through onChangeSelected. The search narrows the rows and what the two
 * buttons touch, but the count and the way onward go by the whole selection.
 */
import { useState } from 'react';
import type { ParsedData, SurveyPoint } from '../core/records';
import { fewestVertices } from '../core/survey/manualSurvey';
import { GnssBadge } from '../quality/gnss/GnssBadge';
import { Button } from '../ui/Button';
import { SearchField } from '../ui/fields/Field';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import { PlaneCoordinates } from './PlaneCoordinates';
import { filterByName, NoSuchPoint } from './pointSearch';
import styles from './SelectPerimeterScreen.module.css';

interface SelectPerimeterScreenProps {
  data: ParsedData;
  /** Ids of the ticked points. */
  selected: ReadonlySet<string>;
  /**
   * Gets the complete new selection, including ticked points that the search hides at the moment.
   */
  onChangeSelected: (ids: Set<string>) => void;
  onNext: () => void;
  onBack: () => void;
}

/** Which points of the survey are vertices of the boundary. */
export function SelectPerimeterScreen({
  data: { points },
  selected,
  onChangeSelected,
  onNext,
  onBack,
}: SelectPerimeterScreenProps) {
  const [search, setSearch] = useState('');
  const listed = filterByName(points, search);
  const tickListed = (isTicked: boolean) => {
    // A copy, because React compares state by identity: changing the caller's set in place could
    // leave the screen as it was.
    const ids = new Set(selected);
    for (const { id } of listed) {
      if (isTicked) ids.add(id);
      else ids.delete(id);
    }
    onChangeSelected(ids);
  };
  // Counts ticked points whether or not they are listed, so a search can't lock the button again.
  const isEnough = selected.size >= fewestVertices;
  return (
    <WizardScreen
      title="Selecionar Vértices"
      subtitle="Marque os pontos que formam o perímetro do imóvel"
      onBack={onBack}
      footer={
        <>
          {!isEnough && (
            <p className={styles.hint}>
              Selecione ao menos {fewestVertices} pontos ({selected.size}/{fewestVertices})
            </p>
          )}
          <Button variant="primary" block disabled={!isEnough} onClick={onNext}>
            {isEnough ? `Ordenar ${selected.size} Vértices →` : `Selecione ao menos ${fewestVertices} pontos`}
          </Button>
        </>
      }
    >
      <SearchField label="Buscar ponto" placeholder="Buscar ponto..." value={search} onChange={setSearch} />
      <div className={styles.bar}>
        <p>
          <strong>{selected.size}</strong> / {points.length} selecionados
        </p>
        <Button onClick={() => tickListed(true)}>Todos</Button>
        <Button onClick={() => tickListed(false)}>Limpar</Button>
      </div>
      {listed.length === 0 && search && <NoSuchPoint search={search} />}
      <WindowedList
        items={listed}
        idOf={({ id }) => id}
        estimateHeight={() => 88}
        renderItem={(point) => (
          <PointToggle
            point={point}
            isSelected={selected.has(point.id)}
            onToggle={() => onChangeSelected(toggleId(selected, point.id))}
          />
        )}
      />
    </WizardScreen>
  );
}

/**
 * Set.delete reports whether the id was there, so one call both tests and removes: from {A, B},
 * toggling B gives {A}, and toggling C gives {A, B, C}.
 */
function toggleId(ids: ReadonlySet<string>, id: string): Set<string> {
  const toggled = new Set(ids);
  if (!toggled.delete(id)) toggled.add(id);
  return toggled;
}

interface PointToggleProps {
  point: SurveyPoint;
  isSelected: boolean;
  onToggle: () => void;
}

/**
 * The whole row is a label, so a tap on the name works like one on the box. The tick follows
 * isSelected and moves once the caller has passed the new selection down.
 */
function PointToggle({ point, isSelected, onToggle }: PointToggleProps) {
  return (
    <label className={styles.point}>
      <input type="checkbox" checked={isSelected} onChange={onToggle} />
      <span className={styles.name}>{point.name}</span>
      <GnssBadge point={point} compact />
      <PlaneCoordinates point={point} />
    </label>
  );
}
