import { useId } from 'react';
import { formatDistance, isNonBlank } from '../core/format';
import type { ConfrontanteList, MemorialModel, MemorialSegment } from '../core/records';
import { Button } from '../ui/Button';
import { TextField } from '../ui/Field';
import { Chip, Notice } from '../ui/Notice';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import styles from './ConfrontantesScreen.module.css';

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
  onBack: () => void;
}

/** Who or what borders the property along each side. */
export function ConfrontantesScreen({
  polygon: { segments },
  confrontantes,
  onChange,
  onNext,
  onBack,
}: ConfrontantesScreenProps) {
  const suggestionsId = useId();
  const blankCount = confrontantes.filter((text) => !isNonBlank(text)).length;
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
              {blankCount} {blankCount > 1 ? 'confrontantes' : 'confrontante'} em branco — aparecerão como
              [CONFRONTANTE] no memorial.
            </p>
          )}
          <Button variant="primary" block onClick={onNext}>
            Ver Resultado →
          </Button>
        </>
      }
    >
      <datalist id={suggestionsId}>
        {suggestions.map((text) => (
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

interface SideCardProps {
  segment: MemorialSegment;
  text: string;
  suggestionsId: string;
  onChange: (text: string) => void;
}

function SideCard({ segment, text, suggestionsId, onChange }: SideCardProps) {
  return (
    <div className={styles.side}>
      <TextField
        label={
          <span className={styles.head}>
            <Chip tone="info">
              {segment.fromLabel} → {segment.toLabel}
            </Chip>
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
      />
    </div>
  );
}
