import {
  type CSSProperties,
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Icon } from '../ui/drawing/icons';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { useModal } from '../ui/hooks/useModal';
import styles from './TutorialOverlay.module.css';
import motion from './tutorial/motion.module.css';
import { tutorialScenes } from './tutorial/tutorialScenes';

const lastIndex = tutorialScenes.length - 1;

interface Place {
  index: number;
  /** The scene that was shown before. */
  previous?: number;
}

/** The walk through what the program does. Whoever shows it also hides it, when it asks to be closed. */
export function TutorialOverlay({ onClose }: { onClose: () => void }) {
  const [{ index, previous }, setPlace] = useState<Place>({ index: 0 });
  // `goTo` only leads to scenes that exist.
  const scene = tutorialScenes[index]!;
  const isLast = index === lastIndex;
  const slide = previous !== undefined && index < previous ? motion.slideLeft : motion.slideRight;

  const goTo = (target: number) =>
    setPlace((place) => {
      const next = Math.min(lastIndex, Math.max(0, target));
      return next === place.index ? place : { index: next, previous: place.index };
    });
  const next = () => (isLast ? onClose() : goTo(index + 1));
  const back = () => goTo(index - 1);

  const dialogRef = useModal();
  const columnRef = useRef<HTMLDivElement>(null);
  useKeys({ Escape: onClose, ArrowRight: next, ArrowLeft: back });
  const swipe = useSwipe(next, back);

  // The scene takes the focus, not its first button.
  useLayoutEffect(() => columnRef.current?.focus(), []);
  useEffect(() => {
    // Going back to the first scene takes the button away that was pressed for it.
    const column = columnRef.current;
    if (index === 0 && !column?.contains(document.activeElement)) column?.focus();
  }, [index]);

  useBackGesture(index > 0 ? back : onClose);

  return (
    <dialog
      ref={dialogRef}
      className={styles.dialog}
      style={{ '--accent': scene.accent } as CSSProperties}
      aria-label="Tutorial do aplicativo"
      onCancel={(event) => {
        event.preventDefault();
        onClose();
      }}
    >
      <Backdrop index={index} previous={previous} />
      <div ref={columnRef} className={styles.column} tabIndex={-1} {...swipe}>
        <div className={styles.top}>
          {tutorialScenes.map(({ title }, step) => (
            <button
              key={title}
              type="button"
              className={styles.dot}
              aria-label={`Ir para o passo ${step + 1}`}
              aria-current={step === index ? 'step' : undefined}
              onClick={() => goTo(step)}
            />
          ))}
          <button type="button" className={styles.skip} aria-label="Pular tutorial" onClick={onClose}>
            Pular
          </button>
        </div>
        <div key={`art ${index}`} className={`${styles.art} ${slide}`} aria-hidden="true">
          <scene.Hero />
        </div>
        <div aria-live="polite">
          <div key={index} className={`${styles.text} ${slide}`}>
            <p className={styles.kicker}>{scene.kicker}</p>
            <h2 className={styles.title}>{keepDots(scene.title)}</h2>
            <p className={styles.desc}>{scene.desc}</p>
          </div>
        </div>
        <div className={styles.actions}>
          {index > 0 && (
            <button type="button" className={styles.back} aria-label="Voltar" onClick={back}>
              <Icon name="chevron-left" strokeWidth={2.2} />
            </button>
          )}
          <button
            type="button"
            className={`${styles.next} ${isLast ? styles.start : ''}`}
            aria-label={isLast ? 'Começar a usar' : 'Próximo'}
            onClick={next}
          >
            {isLast ? 'Começar' : 'Próximo'}
            {!isLast && <Icon name="chevron-left" size={20} strokeWidth={2.6} className={styles.forward} />}
          </button>
        </div>
      </div>
    </dialog>
  );
}

/** Actions by the names of their keys, wherever the focus is. */
export function useKeys(actions: Record<string, () => void>) {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const action = actions[event.key];
    if (!action) return;
    event.preventDefault();
    action();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}

/** A shorter way is a tap. */
const leastSwipePx = 45;

/** Handlers for an element that a finger is drawn across, to the left or to the right. */
export function useSwipe(onLeft: () => void, onRight: () => void) {
  const pressedX = useRef<number | null>(null);
  const swiped = useRef(false);
  return {
    onPointerDown: (event: PointerEvent) => {
      // A second finger makes it a pinch.
      pressedX.current = event.isPrimary ? event.clientX : null;
      swiped.current = false;
    },
    onPointerUp: (event: PointerEvent) => {
      const dx = pressedX.current === null ? 0 : event.clientX - pressedX.current;
      pressedX.current = null;
      swiped.current = Math.abs(dx) >= leastSwipePx;
      if (dx <= -leastSwipePx) onLeft();
      else if (dx >= leastSwipePx) onRight();
    },
    onPointerCancel: () => {
      pressedX.current = null;
    },
    onClickCapture: (event: { stopPropagation: () => void }) => {
      // A swipe that begins and ends on one button is no press of it.
      if (swiped.current) event.stopPropagation();
      swiped.current = false;
    },
  };
}

/** Keeps a separating dot from beginning a line. */
function keepDots(text: string): string {
  return text.replaceAll(' ·', '\u00a0·');
}

/** Two soft lights in the scene's colour, which fade over into those of the next scene, and a passing band. */
function Backdrop({ index, previous }: Place) {
  return (
    <div className={styles.backdrop} aria-hidden="true">
      {tutorialScenes.map(
        ({ accent }, scene) =>
          (scene === index || scene === previous) && (
            <div
              key={accent}
              className={scene === index ? styles.lights : `${styles.lights} ${styles.leaving}`}
              style={{ '--accent': accent } as CSSProperties}
            >
              <i className={motion.drift} />
              <i className={motion.drift} />
            </div>
          ),
      )}
      <div className={`${styles.band} ${motion.scan}`} />
    </div>
  );
}
