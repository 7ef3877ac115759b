/*
 * Draws one of a fixed set of line pictograms inside the frame that the shared icons use. The
 * table of path data is the single source: its keys form the type of allowed names, and Pictogram
 * looks up the path by that name.
 */
import { IconFrame } from '../../ui/drawing/icons';

/** Pictograms that only the entry screens use, in the 24-unit stroke style of the shared icons. */
const pictograms = {
  person: 'M16 8a4 4 0 1 1-8 0 4 4 0 0 1 8 0M4.5 20.5a7.5 7.5 0 0 1 15 0',
  sparkle: 'M12 3l2.1 6.9L21 12l-6.9 2.1L12 21l-2.1-6.9L3 12l6.9-2.1z',
  eye: 'M2.5 12S6 5.5 12 5.5s9.5 6.5 9.5 6.5-3.5 6.5-9.5 6.5S2.5 12 2.5 12zM15 12a3 3 0 1 1-6 0 3 3 0 0 1 6 0',
  'set-square': 'M3.5 3.5v17h17zM8 14.3v1.7h1.7zM3.5 8h2M3.5 12h2M12 20.5v-2M16 20.5v-2',
  lots: 'M4 4h16v16H4zM4 11h16M10.5 4v7M14.5 11v9',
  target: 'M19 12a7 7 0 1 1-14 0 7 7 0 0 1 14 0M12 2v5M12 17v5M2 12h5M17 12h5',
  overlay: 'M4 4h11v11H4zM9 15v5h11V9h-5',
  exchange: 'M4 7.5h15.5M16 4l3.5 3.5L16 11M20 16.5H4.5M8 13l-3.5 3.5L8 20',
  leaf: 'M6.5 18C2.5 9.5 9 4 20 4c.6 11-5 17.5-13.5 14M4 21c1.8-5 5.2-8.5 10-10.5',
  cap: 'M12 4.5 22 9.5l-10 5-10-5zM6 11.7V16c0 1.5 2.7 2.8 6 2.8s6-1.3 6-2.8v-4.3M22 9.5v5.5',
  video:
    'M4 6h10.5A1.5 1.5 0 0 1 16 7.5v9a1.5 1.5 0 0 1-1.5 1.5H4a1.5 1.5 0 0 1-1.5-1.5v-9A1.5 1.5 0 0 1 4 6zM16 10.5l5.5-3v9l-5.5-3',
  play: 'M8 5.5v13L18.5 12z',
} as const;

/**
 * Derived from the table, so a new entry there can be used at once, and removing one makes its
 * users fail to compile.
 */
export type PictogramName = keyof typeof pictograms;

interface PictogramProps {
  name: PictogramName;
  size?: number;
  strokeWidth?: number;
}

/**
 * Size and stroke width go on to IconFrame untouched; when the caller leaves them out, IconFrame
 * decides. One path element is enough even for separate shapes, because each M in the data lifts
 * the pen: 'target' is a ring and four strokes.
 */
export function Pictogram({ name, ...frame }: PictogramProps) {
  return (
    <IconFrame {...frame}>
      <path d={pictograms[name]} />
    </IconFrame>
  );
}
