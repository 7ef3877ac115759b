import { useState } from 'react';
import type { ParsedData, SurveyPoint } from '../core/records';
import { Button } from '../ui/Button';
import { SearchField } from '../ui/Field';
import { Icon } from '../ui/icons';
import { MapButton } from '../ui/MapButton';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import { AutoRenamePanel } from './AutoRenamePanel';
import { GuessedZone } from './GuessedZone';
import { PointCard, showsFullBadge } from './PointCard';
import styles from './PointsListScreen.module.css';
import { renamePoint } from './pointNames';
import { filterByName, NoSuchPoint } from './pointSearch';
import { SurveySummary } from './SurveySummary';

interface PointsListScreenProps {
  data: ParsedData;
  onChangePoints: (points: SurveyPoint[]) => void;
  /** With the system that the user named for a survey whose zone was a guess. */
  onChangeSystem: (coordinateSystem: string) => void;
  /** Given when the coordinates were typed. */
  onCorrect?: () => void;
  onShowOnMap?: () => void;
  onNext: () => void;
  onBack: () => void;
}

/** From here on a list is searched rather than scrolled. */
const longListLength = 10;

/** Every point of the survey with its quality, before the perimeter is chosen. */
export function PointsListScreen({
  data,
  onChangePoints,
  onChangeSystem,
  onCorrect,
  onShowOnMap,
  onNext,
  onBack,
}: PointsListScreenProps) {
  const { info, points } = data;
  const [search, setSearch] = useState('');
  const listed = filterByName(points, search);
  const places = new Map(points.map(({ id }, index) => [id, index + 1]));
  return (
    <WizardScreen
      title="Pontos Encontrados"
      subtitle={<span className={styles.survey}>{info.name}</span>}
      onBack={onBack}
      aside={onShowOnMap && <MapButton onClick={onShowOnMap} />}
      footer={
        <Button variant="primary" block onClick={onNext}>
          Selecionar Pontos do Perímetro →
        </Button>
      }
    >
      <SurveySummary data={data} />
      <GuessedZone info={info} onChange={onChangeSystem} />
      {onCorrect && (
        <Button block icon={<Icon name="edit" size={18} />} onClick={onCorrect}>
          Corrigir coordenadas
        </Button>
      )}
      {points.length > 0 && <AutoRenamePanel points={points} onChange={onChangePoints} />}
      {points.length > longListLength && (
        <SearchField label="Buscar ponto" placeholder="Buscar ponto..." value={search} onChange={setSearch} />
      )}
      {listed.length === 0 && search && <NoSuchPoint search={search} />}
      <WindowedList
        items={listed}
        idOf={({ id }) => id}
        estimateHeight={(point) => (showsFullBadge(point) ? 270 : 142)}
        renderItem={(point) => (
          <PointCard
            point={point}
            position={places.get(point.id)!}
            onRename={(name) => onChangePoints(renamePoint(points, point.id, name))}
          />
        )}
      />
    </WizardScreen>
  );
}
