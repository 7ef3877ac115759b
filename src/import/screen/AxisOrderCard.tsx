import type { SurveyPoint } from '../../core/records';
import { Card } from '../../ui/Card';
import { PolygonPreview } from '../../ui/drawing/PolygonPreview';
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
