import { Button } from '../Button';
import { Card } from '../Card';
import {
  CoordinateSystemFields,
  type CoordinateSystemFieldsProps,
  chosenCoordinateSystem,
} from './CoordinateSystemFields';

/** For a survey whose source names no zone: the likeliest one is a guess until the user has confirmed or changed it. */
export function ZoneCard({ choice, onChange }: Pick<CoordinateSystemFieldsProps, 'choice' | 'onChange'>) {
  const zone = `${choice.zone}${choice.hemisphere}`;
  const isChosen = !choice.isGuess && chosenCoordinateSystem(choice) !== undefined;
  return (
    <Card title="Fuso UTM não informado no arquivo">
      <CoordinateSystemFields choice={choice} onChange={onChange} />
      <p>
        {choice.isGuess &&
          `O fuso ${zone} é uma suposição: no fuso errado os documentos põem o imóvel a centenas de quilômetros.`}
        {isChosen && `✓ Você informou o fuso ${zone}.`}
      </p>
      {choice.isGuess && (
        <Button block onClick={() => onChange({ ...choice, isGuess: undefined })}>
          Confirmar fuso {zone}
        </Button>
      )}
    </Card>
  );
}
