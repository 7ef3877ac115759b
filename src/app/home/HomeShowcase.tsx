/*
 * Draws the closing part of the home screen from fixed data: nothing here takes props, keeps state
 * or answers a tap. HomeShowcase puts the card of checks, the framed sample plan and the list of
 * resources one under the other, and the two exported lists supply the words. Part of the styling
 * is borrowed from the home screen's and the tiles' style sheets, so a change of those classes
 * shows here too.
 */
import { Icon } from '../../ui/drawing/icons';
import { Illustration, type IllustrationName } from '../../ui/drawing/illustrations';
import home from './HomeScreen.module.css';
import styles from './HomeShowcase.module.css';
import tiles from './homeTiles.module.css';
import { PlanPreviewArt } from './PlanPreviewArt';

/**
 * The label is also the React key in DiagnosisCard, so two checks must not share one.
 */
export const homeDiagnosisChecks: readonly { label: string; hint: string }[] = [
  { label: 'Geometria do perímetro', hint: 'vértices e lados suspeitos' },
  { label: 'Qualidade GNSS/RTK', hint: 'PDOP, RMS e solução' },
  { label: 'Consistência de área', hint: 'declarada × calculada' },
  { label: 'Confrontantes', hint: 'cada lado com o seu' },
];

/**
 * Typing the icon as IllustrationName lets the compiler refuse a name that has no drawing. The
 * label serves as the key of its list item and must stay unique.
 */
export const homeIncludedResources: readonly { icon: IllustrationName; label: string }[] = [
  { icon: 'map-polygon', label: 'Planta PDF' },
  { icon: 'document', label: 'Memorial' },
  { icon: 'diagnosis', label: 'Diagnóstico' },
  { icon: 'gnss', label: 'GNSS' },
  { icon: 'camera', label: 'Fotos' },
  { icon: 'package', label: 'Pacotes' },
];

/** The lowest part of the home screen, only to look at: the checks, a sample plan and the list of resources. */
export function HomeShowcase() {
  return (
    <>
      <DiagnosisCard />
      <DocumentPreview />
      <section className={home.section}>
        <div className={home.sectionHead}>
          <h2>Recursos incluídos</h2>
        </div>
        <ul className={styles.resources}>
          {homeIncludedResources.map(({ icon, label }) => (
            <li key={label}>
              <Illustration name={icon} size={40} />
              {label}
            </li>
          ))}
        </ul>
      </section>
    </>
  );
}

/**
 * Lists what is checked, not the outcome for a project: the tick beside each entry is fixed, and
 * no result is read.
 */
function DiagnosisCard() {
  return (
    <section className={styles.panel}>
      <div className={styles.panelHead}>
        <span className={tiles.tintBox}>
          <Icon name="shield-search" size={22} />
        </span>
        <div className={tiles.rowText}>
          <h2>Diagnóstico Técnico Inteligente</h2>
          <p className={tiles.note}>Conferências automáticas antes da entrega</p>
        </div>
      </div>
      <ul className={styles.checks}>
        {homeDiagnosisChecks.map(({ label, hint }) => (
          <li key={label}>
            <Icon name="check-circle" size={18} strokeWidth={2} />
            <div>
              <strong>{label}</strong>
              <span className={tiles.note}>{hint}</span>
            </div>
          </li>
        ))}
      </ul>
    </section>
  );
}

function DocumentPreview() {
  // The three empty elements in the bar have no content of their own, so their look rests on the
  // style sheet. The drawing brings its own spoken label, and the caption adds to it.
  return (
    <figure className={styles.preview}>
      <div className={styles.window}>
        <div className={styles.windowBar}>
          <i />
          <i />
          <i />
          <span>planta-topografica.pdf</span>
        </div>
        <PlanPreviewArt />
      </div>
      <figcaption className={tiles.note}>Prévia do documento gerado</figcaption>
    </figure>
  );
}
