/*
 * Collects one neighbour text per side of the perimeter and warns how many are blank, without
 * holding back the next step. The texts belong to the parent and are matched to the segments by
 * index. Every keystroke sends a full new list up through onChange. The only state kept here is
 * the list of names offered as suggestions, which is renewed when a field loses focus. All cards
 * share one datalist, tied to their inputs by a generated id.
 */
import { useId, useState } from 'react';
import { countOf, formatDistance } from '../core/format/format';
import { missingNeighbour } from '../core/memorial/memorialSentences';
import type { ConfrontanteList, MemorialModel, MemorialSegment } from '../core/records';
import { isNonBlank } from '../core/texts';
import { Button } from '../ui/Button';
import { TextField } from '../ui/fields/Field';
import { Chip, Notice } from '../ui/Notice';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import styles from './ConfrontantesScreen.module.css';

/**
 * Offered after the names already typed. Both go through one Set, so a typed name equal to one of
 * these appears once and the option keys stay unique.
 */
const suggestions = [
  'Ribeirão Castanheira',
  'Rio...',
  'Estrada Municipal...',
  'Rodovia...',
  'Área Remanescente do Imóvel',
  'Terreno do...',
  'Condomínio...',
  'Posseiro...',
  'Herdeiros de...',
  'Área de Reserva Legal',
  'APP - Área de Preservação Permanente',
];

interface ConfrontantesScreenProps {
  polygon: MemorialModel;
  confrontantes: ConfrontanteList;
  onChange: (confrontantes: ConfrontanteList) => void;
  onNext: () => void;
  /** Where the main button leads, if not on to the result. */
  nextLabel?: string;
  onBack: () => void;
}

/** Who or what borders the property along each side. */
export function ConfrontantesScreen({
  polygon: { segments },
  confrontantes,
  onChange,
  onNext,
  nextLabel = 'Ver Resultado →',
  onBack,
}: ConfrontantesScreenProps) {
  // Unique per mounted screen, so the list attribute of the inputs cannot point to another
  // screen's datalist.
  const suggestionsId = useId();
  // Taken over when a field is left: half a name is no offer.
  const [typedNames, setTypedNames] = useState(() => listNames(confrontantes));
  // Text made of spaces counts as blank too: 'Rio', '', '   ', 'Estrada' gives 2.
  const blankCount = confrontantes.filter((text) => !isNonBlank(text)).length;
  // Built from the segments, not from the old list, so the result has exactly one entry per side.
  // With four sides and only ['Rio'] stored, typing 'X' for side 2 gives ['Rio', '', 'X', '']. The
  // text is passed on untrimmed, since trimming at each keystroke would swallow the space between
  // two words.
  const changeText = (side: number, text: string) =>
    onChange(segments.map((_, index) => (index === side ? text : (confrontantes[index] ?? ''))));
  return (
    <WizardScreen
      title="Confrontantes"
      subtitle="Informe com quem confronta cada segmento do perímetro"
      onBack={onBack}
      footer={
        <>
          {blankCount > 0 && (
            <p className={styles.blanks} role="status">
              {countOf(blankCount, 'confrontante')} em branco —{' '}
              {blankCount === 1 ? 'aparecerá' : 'aparecerão'} como {missingNeighbour} no memorial.
            </p>
          )}
          <Button variant="primary" block onClick={onNext}>
            {nextLabel}
          </Button>
        </>
      }
    >
      <datalist id={suggestionsId}>
        {[...new Set([...typedNames, ...suggestions])].map((text) => (
          <option key={text} value={text} />
        ))}
      </datalist>
      <WindowedList
        items={segments}
        idOf={({ from }) => from.id}
        estimateHeight={() => 140}
        renderItem={(segment, side) => (
          <SideCard
            segment={segment}
            text={confrontantes[side] ?? ''}
            suggestionsId={suggestionsId}
            onChange={(text) => changeText(side, text)}
            onLeave={() => setTypedNames(listNames(confrontantes))}
          />
        )}
      />
      <Notice>
        <strong>Dica:</strong> Confrontantes são os limites lindeiros — propriedades vizinhas, rios, estradas,
        reservas legais. Pode deixar em branco e preencher no memorial gerado.
      </Notice>
    </WizardScreen>
  );
}

/**
 * Trims before comparing, so 'Rio' and ' Rio ' become one offer, and blanks fall out. The first
 * occurrence sets the order; the stored texts are not altered.
 */
function listNames(confrontantes: ConfrontanteList): string[] {
  return [...new Set(confrontantes.map((text) => text.trim()).filter(Boolean))];
}

/**
 * The card keeps no text of its own: onChange reports each keystroke, onLeave the loss of focus.
 */
interface SideCardProps {
  segment: MemorialSegment;
  text: string;
  suggestionsId: string;
  onChange: (text: string) => void;
  onLeave: () => void;
}

function SideCard({ segment, text, suggestionsId, onChange, onLeave }: SideCardProps) {
  const { fromLabel, toLabel, from, to } = segment;
  // Labels are the positions in the perimeter, names belong to the points. If either end differs,
  // both names are shown: P1 → P2 with points M1 and P2 adds M1 → P2. If both agree, the second
  // line would only repeat the first.
  const hasOtherNames = from.name !== fromLabel || to.name !== toLabel;
  return (
    <div className={styles.side}>
      <TextField
        label={
          <span className={styles.head}>
            <span className={styles.ends}>
              <Chip tone="info">
                {fromLabel} → {toLabel}
              </Chip>
              {hasOtherNames && (
                <span>
                  {from.name} → {to.name}
                </span>
              )}
            </span>
            <span className={styles.measures}>
              <strong>{formatDistance(segment.distance)}</strong>
              <span>{segment.azimuthDMS}</span>
            </span>
          </span>
        }
        placeholder="Nome do confrontante..."
        list={suggestionsId}
        autoComplete="off"
        value={text}
        onChange={onChange}
        onBlur={onLeave}
      />
    </div>
  );
}
