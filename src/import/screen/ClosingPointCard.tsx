import { formatDecimal } from '../../core/format';
import type { SurveyPoint } from '../../core/records';
import { computeSideDistance } from '../../core/ringGeometry';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { findClosingRepeat } from '../closingPoint';

interface ClosingPointCardProps {
  points: readonly SurveyPoint[];
  isDropped: boolean;
  onChange: (isDropped: boolean) => void;
}

export function ClosingPointCard({ points, isDropped, onChange }: ClosingPointCardProps) {
  const [first, last] = [points[0], findClosingRepeat(points)];
  if (!first || !last) return null;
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
