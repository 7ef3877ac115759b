/*
 * Holds two questions about the points just read: which column is north, and whether a last point
 * that repeats the first should be left out. Both cards are controlled: the answer lives with the
 * caller, comes in as a prop and is changed through onChange. Neither alters the points it is
 * given.
 */
import { formatDecimal } from '../../core/format/format';
import { computeSideDistance } from '../../core/geometry/ringGeometry';
import type { SurveyPoint } from '../../core/records';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { PolygonPreview } from '../../ui/drawing/PolygonPreview';
import { findClosingRepeat } from '../closingPoint';
import { exchangeAxes } from '../normalize';
import styles from './import.module.css';

interface AxisOrderCardProps {
  points: SurveyPoint[];
  /** Nothing before the user chose. */
  isExchanged: boolean | undefined;
  onChange: (isExchanged: boolean) => void;
}

/** Only the shape on the ground tells which column points north: the other way round it is a mirror image. */
export function AxisOrderCard({ points, isExchanged, onChange }: AxisOrderCardProps) {
  // Most instruments write the northing first.
  const orders = [
    { isNorthFirst: true, label: 'N, depois E', drawn: exchangeAxes(points) },
    { isNorthFirst: false, label: 'E, depois N', drawn: points },
  ];
  // The points arrive read as E then N, so choosing north first is the same as asking for an
  // exchange, and one boolean serves both. While isExchanged is undefined it equals neither true
  // nor false, so neither drawing is marked as pressed.
  return (
    <Card title="Qual desenho tem a forma do terreno?">
      <p>
        O arquivo não diz qual coluna é N e qual é E. Toque no desenho certo, com o norte para cima: o outro
        sai espelhado.
      </p>
      {orders.map(({ isNorthFirst, label, drawn }) => (
        <button
          key={label}
          type="button"
          className={styles.drawing}
          aria-pressed={isExchanged === isNorthFirst}
          onClick={() => onChange(isNorthFirst)}
        >
          <PolygonPreview vertices={drawn} title={label} />
        </button>
      ))}
    </Card>
  );
}

interface ClosingPointCardProps {
  points: readonly SurveyPoint[];
  /**
   * Changes only the wording and the button here. The points passed in should still contain the
   * repeat after it was dropped, or the card vanishes together with the button that brings the
   * point back.
   */
  isDropped: boolean;
  onChange: (isDropped: boolean) => void;
}

export function ClosingPointCard({ points, isDropped, onChange }: ClosingPointCardProps) {
  // An empty list or one without a closing repeat renders nothing, so the caller can place the
  // card without testing first.
  const [first, last] = [points[0], findClosingRepeat(points)];
  if (!first || !last) return null;
  // Below 0.001 m the text says the points share a place instead of giving a figure: 0.0004 m
  // would come out as zero at three decimals, whereas 0.012 m is worth showing.
  const distanceM = computeSideDistance(first, last);
  return (
    <Card title="O último ponto repete o primeiro">
      <p>
        {isDropped
          ? `✓ ${last.name} fica de fora.`
          : `${last.name} está ${distanceM < 0.001 ? 'no lugar' : `a ${formatDecimal(distanceM, 3)} m`} de ${first.name}. O perímetro já fecha no primeiro vértice: com os dois, sobra um lado sem comprimento.`}
      </p>
      <Button block variant={isDropped ? 'quiet' : 'secondary'} onClick={() => onChange(!isDropped)}>
        {isDropped ? `Manter ${last.name}` : `Deixar ${last.name} de fora`}
      </Button>
    </Card>
  );
}
