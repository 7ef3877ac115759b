/*
 * Draws coloured isometric pictures in a box of 64 units. Most solid shapes come from Block, which
 * turns a corner and three lengths into three shaded faces; flat paths and circles add the
 * details. The finished drawings stand in a table as React elements, created once when the module
 * loads and shared by each use. Illustration picks one by name and sets it in an svg above a faint
 * shadow.
 */
import type { ReactNode } from 'react';

export const isoIllustrationPalette = {
  top: '#60B8FF',
  right: '#1E88E5',
  left: '#1050A0',
  lightest: '#E3F2FD',
  light: '#90CAF9',
  middle: '#42A5F5',
  cyan: '#40C4FF',
} as const;

/**
 * These are colours. Block calls its lengths r and l, so that top, right and left still mean the
 * palette in its default colours.
 */
const { top, right, left, lightest, light, middle, cyan } = isoIllustrationPalette;

interface BlockProps {
  /** The corner of the top face that is nearest to the viewer. */
  at: [x: number, y: number];
  /** Reach of the right and of the left face across the picture, and their height. */
  size: [right: number, left: number, height: number];
  /**
   * In the order in which the faces are drawn; a caller that passes colours must give all three.
   */
  colors?: [top: string, right: string, left: string];
}

/** One isometric block: edges run two units across for each unit up. */
function Block({ at: [x, y], size: [r, l, h], colors = [top, right, left] }: BlockProps) {
  // With at 32, 47 and size 25, 25, 12 the top face runs through 57, 34.5, then 32, 22 and 7,
  // 34.5. Both side faces start from the same near corner, drop 12 units and meet again at 32, 59,
  // which is the lowest point of the block.
  return (
    <>
      <path fill={colors[0]} d={`M${x} ${y}l${r} ${-r / 2} ${-l} ${-l / 2} ${-r} ${r / 2}z`} />
      <path fill={colors[1]} d={`M${x} ${y}l${r} ${-r / 2}v${h}l${-r} ${r / 2}z`} />
      <path fill={colors[2]} d={`M${x} ${y}l${-l} ${-l / 2}v${h}l${l} ${l / 2}z`} />
    </>
  );
}

/**
 * Lighter faces, for a small block that has to stand out from a larger one in the default blues.
 */
const pale: BlockProps['colors'] = [lightest, light, middle];

function Signal({ d }: { d: string }) {
  // The arcs are open paths: without fill none, the area between their ends would be painted as
  // well.
  return <path d={d} fill="none" stroke={cyan} strokeWidth={2.4} strokeLinecap="round" />;
}

/**
 * Later shapes cover earlier ones, so the order within a drawing matters: document lays its lower
 * block at y 56 before the one at y 46. The matrix with 1 and -.5 lifts a shape half a unit for
 * each unit to the right, the slope of a block's right face, so circles seem to lie on it. Lines
 * of no length, such as h0, show as dots because their caps are round.
 */
export const isoIllustrations = {
  'file-import': (
    <>
      <Block at={[32, 47]} size={[25, 25, 12]} />
      <path fill={right} d="M32 24.5l20 10-20 10-20-10z" />
      <path fill={left} d="M12 34.5l20-10 20 10-3 1.5-17-8.5-17 8.5z" />
      <path fill={left} d="M28.5 21.5h7v11h6.5L32 42l-10-9.5h6.5z" />
      <Block at={[32, 14]} size={[12, 12, 6]} colors={pale} />
    </>
  ),
  satellite: (
    <>
      <Block at={[32, 54.5]} size={[18, 18, 5]} />
      <path fill={light} d="M30 30h2v17l-2-1z" />
      <path fill={middle} d="M32 30h2v16l-2 1z" />
      <g transform="rotate(-25 30 25)">
        <ellipse cx="29" cy="25" rx="10" ry="16" fill={left} />
        <ellipse cx="31.5" cy="25" rx="9" ry="15" fill={lightest} />
        <ellipse cx="32.5" cy="25" rx="6" ry="11" fill={light} />
        <path d="M33 25h10" stroke={left} strokeWidth={2} strokeLinecap="round" />
      </g>
      <Signal d="M46 11a9 9 0 0 1 6 9M49 4.5a16 16 0 0 1 10 15" />
    </>
  ),
  'map-polygon': (
    <>
      <Block at={[32, 50]} size={[30, 30, 9]} />
      <path d="M42 25L12 40M22 25l30 15" stroke={lightest} strokeOpacity={0.5} />
      <path
        d="M13 34.5L29 25l19.5 6L45 40l-17 3.5z"
        fill="#fff"
        fillOpacity={0.18}
        stroke="#fff"
        strokeWidth={2}
        strokeLinejoin="round"
      />
      <path
        d="M13 34.5h0M29 25h0M48.5 31h0M45 40h0M28 43.5h0"
        stroke="#fff"
        strokeWidth={5.5}
        strokeLinecap="round"
      />
    </>
  ),
  document: (
    <>
      <Block at={[32, 56]} size={[25, 25, 3]} colors={['#4A90E2', '#1776D2', '#0D3B7A']} />
      <Block at={[32, 46]} size={[25, 25, 3]} colors={['#5BA5F5', '#1776D2', '#0D3B7A']} />
      <path fill={lightest} d="M32 36l17-8.5v-8L32 11 7 23.5z" />
      <path fill={light} d="M32 36l17-8.5v3L32 39z" />
      <path fill={middle} d="M32 36L7 23.5v3L32 39zM49 27.5v-8l-8 4z" />
      <path
        d="M30.5 15.75L39 20M24 19l17 8.5M17.5 22.25l17 8.5"
        stroke={right}
        strokeWidth={2}
        strokeLinecap="round"
      />
    </>
  ),
  diagnosis: (
    <>
      <Block at={[20, 25]} size={[32, 8, 34]} />
      <Block at={[29, 14]} size={[12, 6, 10]} colors={pale} />
      <g transform="matrix(1 -.5 0 1 35 35)" fill="none" stroke="#fff" strokeLinecap="round">
        <circle r="7.5" strokeWidth={3} fill={cyan} fillOpacity={0.35} />
        <path d="M5.8 5.8l6 6" strokeWidth={4} />
      </g>
    </>
  ),
  gnss: (
    <>
      <Block at={[32, 54.5]} size={[14, 14, 5]} />
      <path fill={light} d="M30 22h2v26l-2-1z" />
      <path fill={middle} d="M32 22h2v25l-2 1z" />
      <circle cx="32" cy="18" r="7" fill={cyan} />
      <circle cx="30" cy="16" r="2.2" fill={lightest} />
      <Signal d="M21.5 10.5a11 11 0 0 0 0 15M14.5 4.5a20 20 0 0 0 0 27M42.5 10.5a11 11 0 0 1 0 15M49.5 4.5a20 20 0 0 1 0 27" />
    </>
  ),
  camera: (
    <>
      <Block at={[20, 34]} size={[34, 12, 24]} />
      <Block at={[24, 24]} size={[12, 6, 5]} colors={pale} />
      <g transform="matrix(1 -.5 0 1 37 37.5)">
        <circle r="10.5" fill="#082860" />
        <circle r="8.5" fill={left} />
        <circle r="6.5" fill="#0A3480" />
        <circle r="3.5" fill={cyan} />
        <circle cx="-2.5" cy="-3" r="1.3" fill="#fff" />
      </g>
    </>
  ),
  package: (
    <>
      <Block at={[32, 36]} size={[23, 23, 23]} />
      <path d="M32 36v23M9.6 25v22.3M54.4 25v22.3" stroke={light} strokeWidth={1.2} />
      <Block at={[32, 31]} size={[26, 26, 7]} colors={[top, light, middle]} />
      <path fill={lightest} d="M16 23l26-13 6 3-26 13v7l-6-3z" />
    </>
  ),
} satisfies Record<string, ReactNode>;

/**
 * Follows the table's keys, so a new drawing extends the type by itself.
 */
export type IllustrationName = keyof typeof isoIllustrations;

interface IllustrationProps {
  name: IllustrationName;
  size?: number;
  className?: string;
}

export function Illustration({ name, size = 64, className = '' }: IllustrationProps) {
  // Undefined for a name outside the table; then the shadow is left out along with the drawing.
  // Otherwise the shadow comes first, so that the drawing covers it.
  const drawing = isoIllustrations[name];
  return (
    <svg className={className} width={size} height={size} viewBox="0 0 64 64" aria-hidden="true">
      {drawing && <ellipse cx="32" cy="62" rx="19" ry="3.5" fillOpacity={0.22} />}
      {drawing}
    </svg>
  );
}
