/*
 * Shows the one card that fits the question still open about a file's coordinates: the whole
 * system, the zone or the datum. It keeps no state of its own, since the choice comes from the
 * parent and each change goes back through onChange. Any other question renders nothing.
 */
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import {
  type CoordinateSystemChoice,
  CoordinateSystemFields,
  chosenCoordinateSystem,
  DatumField,
} from '../ui/CoordinateSystemFields';
import { ZoneCard } from '../ui/ZoneCard';
import { describeUnreadDatum, findUnreadDatum } from './namedSystem';
import type { ImportResult } from './results';
import { ownSystemText, type SystemQuestion } from './systemQuestion';

interface SystemCardProps {
  result: ImportResult;
  question: SystemQuestion;
  choice: CoordinateSystemChoice;
  /** Of the survey before. */
  last?: CoordinateSystemChoice;
  onChange: (choice: CoordinateSystemChoice) => void;
}

/** Asks for what the file doesn't say of its coordinate system. */
export function SystemCard({ result, question, choice, last, onChange }: SystemCardProps) {
  // Once the choice yields a system, the button that would overwrite it with the last one
  // disappears.
  const chosenSystem = chosenCoordinateSystem(choice);
  if (question === 'system') {
    // Looks in the file's own text for a datum that can't be read. If there is one, the text says
    // so instead of claiming that the file names none, and the last system isn't offered.
    const unreadDatum = findUnreadDatum(ownSystemText(result));
    return (
      <Card title="Informe o sistema das coordenadas UTM">
        <p>
          {unreadDatum
            ? `${describeUnreadDatum(unreadDatum)} Se já estiverem num destes sistemas, escolha-o para continuar.`
            : 'O arquivo não informa datum, fuso e hemisfério. Confirme esses dados antes de continuar.'}
        </p>
        <CoordinateSystemFields choice={choice} onChange={onChange} />
        {last && !unreadDatum && !chosenSystem && (
          <Button block onClick={() => onChange(last)}>
            Como no último: {last.datum}, fuso {last.zone}
            {last.hemisphere}
          </Button>
        )}
      </Card>
    );
  }
  if (question === 'zone') return <ZoneCard choice={choice} onChange={onChange} />;
  if (question === 'datum') {
    return (
      <Card title="Datum não informado no arquivo">
        <p>Cartórios e o INCRA pedem SIRGAS 2000; celulares e o Google Earth dão WGS 84.</p>
        <DatumField choice={choice} onChange={onChange} />
      </Card>
    );
  }
  return null;
}
