/*
 * Draws a feature's attributes as a list behind a button that opens and closes it. The count in
 * the title and the rows come from the same `listAttributes` answer.
 */
import { ChevronDown } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { spokenName } from '../../ui/spokenName';
import styles from './FeatureCard.module.css';
import { listAttributes } from './featureTexts';

/** Everything that the registry tells of a feature, folded up at first. */
export function FeatureAttributes({ feature }: { feature: PublicFeature }) {
  const [isOpen, setIsOpen] = useState(false);
  const frame = useRef<HTMLDivElement>(null);
  // Scrolls to the attributes when they open: they stand at the card's end, where they would not be seen.
  useLayoutEffect(() => {
    // The direct parent has to be the element that scrolls; with a wrapper in between, the wrapper
    // would be scrolled instead.
    const body = frame.current?.parentElement;
    if (isOpen && body) {
      // Adds the distance between both upper edges to the present scroll: at 50, with the frame
      // 300 px below the body's edge, it becomes 350. The browser stops at the end by itself.
      body.scrollTop += frame.current!.getBoundingClientRect().top - body.getBoundingClientRect().top;
    }
  }, [isOpen]);
  const entries = listAttributes(feature);
  // Only after the hooks, which React needs at every drawing, with entries or without.
  if (entries.length === 0) return null;
  const title = `Atributos técnicos públicos (${entries.length})`;
  return (
    <div ref={frame} className={styles.attributes}>
      <button
        type="button"
        className={styles.attributesButton}
        aria-label={spokenName(title, isOpen ? 'Ocultar atributos públicos' : 'Ver atributos públicos')}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        {title}
        <ChevronDown size={18} className={isOpen ? styles.turned : undefined} />
      </button>
      {isOpen && (
        <dl className={styles.attributeList}>
          {entries.map(({ name, label, value }) => (
            <div key={name}>
              <dt title={name}>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </div>
  );
}
