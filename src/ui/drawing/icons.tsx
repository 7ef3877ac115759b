/*
 * Draws line icons in a shared square of 24 units. A table maps each icon name to one path string
 * and any filled dots, and the name type is taken from the table's keys. Icon looks up the entry
 * and hands its path and circles to IconFrame as children. IconFrame alone sets size, stroke and
 * colour, so it can also carry strokes that are not in the table.
 */
import type { ReactNode } from 'react';

/**
 * Centre and radius in units of the box. The centre also serves as the React key, so two dots of
 * one glyph must not share it.
 */
type Dot = [x: number, y: number, radius: number];

/**
 * A closed square from 3 to 21 with corners of radius 2. Glyphs append their strokes to the same
 * string, so these must begin with an absolute M.
 */
const frame = 'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z';
/**
 * After z the pen is back at 14, 2.5, so V8h5.5 draws the folded corner: down to 14, 8 and across
 * to 19.5, 8.
 */
const page = 'M14 2.5H6.5a2 2 0 0 0-2 2v15a2 2 0 0 0 2 2h11a2 2 0 0 0 2-2V8zV8h5.5';

/** Strokes of each glyph in a 24 × 24 box, then its filled dots. */
export const lineIcons = {
  'file-import': [`${page}M12 11.5v6m-2.8-2.8 2.8 2.8 2.8-2.8`],
  satellite: [
    'M4 15a5 5 0 0 1 5 5M4 10.5a9.5 9.5 0 0 1 9.5 9.5M4 6a14 14 0 0 1 14 14M4 20 17.6 6.4M21 5a2 2 0 1 1-4 0 2 2 0 0 1 4 0',
    [4, 20, 1.7],
  ],
  'map-polygon': [
    `${frame}M7 16.5 9.5 8l5 5.5L17 7.5`,
    [7, 16.5, 1.5],
    [9.5, 8, 1.5],
    [14.5, 13.5, 1.5],
    [17, 7.5, 1.5],
  ],
  document: [`${page}M8.5 13h7m-7 4h4.5`],
  diagnosis: [
    'M9 4.5H7a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-13a2 2 0 0 0-2-2h-2M9 3.5a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v2a1 1 0 0 1-1 1h-4a1 1 0 0 1-1-1zM14.4 12.8a3.1 3.1 0 1 1-6.2 0 3.1 3.1 0 0 1 6.2 0m-.9 2.2 2.5 2.5',
  ],
  gnss: [
    'M14 12a2 2 0 1 1-4 0 2 2 0 0 1 4 0M8.11 8.11a5.5 5.5 0 0 0 0 7.78M5.28 5.28a9.5 9.5 0 0 0 0 13.44M15.89 8.11a5.5 5.5 0 0 1 0 7.78M18.72 5.28a9.5 9.5 0 0 1 0 13.44',
  ],
  camera: [
    'M4.5 7.5h3L9 5h6l1.5 2.5h3a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2h-15a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2zM15.5 13.2a3.5 3.5 0 1 1-7 0 3.5 3.5 0 0 1 7 0',
  ],
  package: ['M12 2.5 20.5 7v10L12 21.5 3.5 17V7zM3.5 7l8.5 4.5L20.5 7M12 11.5v10M7.75 4.75l8.5 4.5v4'],
  'check-circle': ['M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0M8 12.3l2.8 2.8L16 9.5'],
  'alert-triangle': [
    'M10.3 4 2.6 17.5a2 2 0 0 0 1.7 3h15.4a2 2 0 0 0 1.7-3L13.7 4a2 2 0 0 0-3.4 0zM12 9v5',
    [12, 17, 1],
  ],
  'chevron-left': ['M15 5.5 8.5 12l6.5 6.5'],
  lock: [
    'M6 10.5h12a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2zM7.5 10.5V7a4.5 4.5 0 0 1 9 0v3.5M12 14.8v2.4',
  ],
  plus: ['M12 5v14M5 12h14'],
  layers: ['M12 3l9 4.5-9 4.5-9-4.5zM3 12l9 4.5 9-4.5M3 16.5 12 21l9-4.5'],
  'folder-doc': [
    'M4.5 4.5h4.7L11.5 7h8a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-15a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2zM7 11.5h10M7 15.2h6',
  ],
  landmark: ['M12 3l9 5.5H3zM3 20.5h18M5.5 11.5v6M9.8 11.5v6M14.2 11.5v6M18.5 11.5v6'],
  'shield-search': [
    'M12 2.5l8 3v6c0 4.9-3.2 8.4-8 10-4.8-1.6-8-5.1-8-10v-6zM14.2 10.8a3 3 0 1 1-6 0 3 3 0 0 1 6 0M13.3 12.9l2.5 2.5',
  ],
  'map-grid': [`${frame}M3 9h18M3 15h18M9 3v18M15 3v18`, [12, 12, 1.4]],
  'box-all': [
    'M4 3.5h16a1 1 0 0 1 1 1v3a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1v-3a1 1 0 0 1 1-1zM4.5 8.5v10a2 2 0 0 0 2 2h11a2 2 0 0 0 2-2v-10M12 11.5v6M9 14.5h6',
  ],
  edit: [
    'M11.5 4.5H6a2 2 0 0 0-2 2V18a2 2 0 0 0 2 2h11.5a2 2 0 0 0 2-2v-5.5M17.5 3.3l3.2 3.2-8.2 8.2-4 .8.8-4z',
  ],
  trash: [
    'M4 6.5h16M9 6.5v-2a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 4.5v2M6 6.5l.9 12.6a2 2 0 0 0 2 1.9h6.2a2 2 0 0 0 2-1.9L18 6.5M10 11v6M14 11v6',
  ],
} satisfies Record<string, [lines: string, ...dots: Dot[]]>;

export type IconName = keyof typeof lineIcons;

interface IconProps {
  name: IconName;
  size?: number;
  className?: string;
  strokeWidth?: number;
}

interface IconFrameProps extends Omit<IconProps, 'name'> {
  children: ReactNode;
}

/**
 * The props left over go on untouched, so IconFrame's defaults apply to whatever the caller omits.
 * Here frame means these props, not the path above.
 */
export function Icon({ name, ...frame }: IconProps) {
  // An unknown name falls back to an empty list: no path, no dots, only the empty square. For
  // map-polygon this gives one path and four circles.
  const [lines, ...dots] = (lineIcons[name] ?? []) as [string?, ...Dot[]];
  return (
    <IconFrame {...frame}>
      {lines && <path d={lines} />}
      {dots.map(([x, y, radius]) => (
        <circle key={`${x} ${y}`} cx={x} cy={y} r={radius} fill="currentColor" stroke="none" />
      ))}
    </IconFrame>
  );
}

/** The square of 24 units in which a line icon is drawn. */
export function IconFrame({ size = 24, className = '', strokeWidth = 1.6, children }: IconFrameProps) {
  // Strokes take the text colour around the icon. Their width is in box units, so 1.6 at size 48
  // comes out 3.2 pixels wide.
  return (
    <svg
      className={className}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {children}
    </svg>
  );
}
