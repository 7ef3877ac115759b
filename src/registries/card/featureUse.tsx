import { Check } from 'lucide-react';
import { getMainPolygonRings } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { Button } from '../../ui/Button';
import styles from './FeatureCard.module.css';
import { describeProjectOutline, findLeftOut } from './leftOut';

/** A project, nothing though it has an outline, or nothing for want of one. */
type FeatureUse = 'project' | 'reference' | 'attributes';

/** What can be made of a feature. */
function judgeUse({ isUsableAsProject, geometry }: PublicFeature): FeatureUse {
  if (isUsableAsProject) return 'project';
  return getMainPolygonRings(geometry) ? 'reference' : 'attributes';
}

const buttonTexts: Readonly<Record<FeatureUse, string>> = {
  project: 'Usar esta geometria',
  reference: 'Apenas para referência',
  attributes: 'Geometria não disponível',
};

const unusableTexts = {
  reference: {
    title: 'Geometria apenas de referência',
    text: 'Não é possível criar um projeto a partir desta camada.',
  },
  attributes: {
    title: 'Geometria vetorial não disponível',
    text: 'Esta fonte retornou apenas atributos. O botão "Usar geometria" não está disponível.',
  },
};

/** Why the feature can't become a project, and what can. */
export function UnusableNote({ feature }: { feature: PublicFeature }) {
  const use = judgeUse(feature);
  if (use === 'project') return null;
  const { title, text } = unusableTexts[use];
  return (
    <div className={styles.unusable}>
      <strong>{title}</strong>
      <p>{text} Para gerar planta/memorial, importe um arquivo GeoJSON/KML ou use o modo Desenhar.</p>
    </div>
  );
}

/** The card's main button stays in reach, with what has to be known before it is pressed. */
export function ProjectButton({ feature, onUse }: { feature: PublicFeature; onUse: () => void }) {
  const use = judgeUse(feature);
  const isUsable = use === 'project';
  const leftOut = isUsable && describeProjectOutline(findLeftOut(feature));
  return (
    <footer className={styles.footer}>
      {leftOut && <p className={styles.leftOut}>{leftOut}</p>}
      <Button
        variant="primary"
        block
        aria-label="Usar esta geometria como projeto"
        disabled={!isUsable}
        icon={isUsable && <Check size={20} />}
        onClick={onUse}
      >
        {buttonTexts[use]}
      </Button>
    </footer>
  );
}
