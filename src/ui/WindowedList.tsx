import { memo, type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import styles from './WindowedList.module.css';

/** Lists up to this length stand in the page whole. */
const wholeListLimit = 30;
const rowsAtFirst = 2;
/** How far outside the screen rows are kept, so that a flick doesn't outrun them. */
const keptAroundPx = 600;
/** How many rows outside the screen a frame may add at either end, so that none takes long. */
const rowsAFrame = 2;

type RenderItem<Item> = (item: Item, index: number) => ReactNode;

interface WindowedListProps<Item> {
  items: readonly Item[];
  idOf: (item: Item) => string;
  /** A row's likely height in pixels with the space under it: it counts until the row has been shown once. */
  estimateHeight: (item: Item) => number;
  renderItem: RenderItem<Item>;
}

/** A list in the scrolling page of which only the rows near the screen exist. */
export function WindowedList<Item>(props: WindowedListProps<Item>) {
  const { items, idOf, renderItem } = props;
  if (items.length > wholeListLimit) return <LongList {...props} />;
  return (
    <div>
      {items.map((item, index) => (
        <Row key={idOf(item)} item={item} index={index} renderItem={renderItem} />
      ))}
    </div>
  );
}

/** Scrolling shows other rows, but draws none again. */
const Row = memo(function Row<Item>({
  item,
  index,
  renderItem,
}: {
  item: Item;
  index: number;
  renderItem: RenderItem<Item>;
}) {
  return <div className={styles.row}>{renderItem(item, index)}</div>;
}) as <Item>(props: { item: Item; index: number; renderItem: RenderItem<Item> }) => ReactNode;

function LongList<Item>({ items, idOf, estimateHeight, renderItem }: WindowedListProps<Item>) {
  const list = useRef<HTMLDivElement>(null);
  const measured = useRef(new Map<string, number>());
  const [range, setRange] = useState({ start: 0, end: rowsAtFirst });
  const end = Math.min(range.end, items.length);
  const start = Math.min(range.start, end);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an estimate doesn't change while its item stays
  const heights = useMemo(
    () => items.map((item) => measured.current.get(idOf(item)) ?? estimateHeight(item)),
    [items],
  );

  useLayoutEffect(() => {
    // The first and the last child only hold the places of the rows that are missing.
    const rows = [...list.current!.children].slice(1, -1);
    rows.forEach((row, index) => {
      heights[start + index] = row.getBoundingClientRect().height;
      measured.current.set(idOf(items[start + index]!), heights[start + index]!);
    });
  });

  const updateRange = useRef(() => {});
  useEffect(() => {
    updateRange.current = () => {
      // The page may still scroll after the list has left it.
      if (!list.current) return;
      const top = -list.current.getBoundingClientRect().top;
      const next = growTowards(
        findRows(heights, top - keptAroundPx, top + innerHeight + keptAroundPx),
        findRows(heights, top, top + innerHeight),
        { start, end },
      );
      if (next.start === start && next.end === end) return;
      leaveDistantField(list.current);
      setRange(next);
    };
    const frame = requestAnimationFrame(updateRange.current);
    return () => cancelAnimationFrame(frame);
  });
  useEffect(() => {
    const update = () => updateRange.current();
    addEventListener('scroll', update, { passive: true });
    addEventListener('resize', update);
    return () => {
      removeEventListener('scroll', update);
      removeEventListener('resize', update);
    };
  }, []);

  return (
    <div ref={list}>
      <div style={{ height: sum(heights.slice(0, start)) }} />
      {items.slice(start, end).map((item, index) => (
        <Row key={idOf(item)} item={item} index={start + index} renderItem={renderItem} />
      ))}
      <div style={{ height: sum(heights.slice(end)) }} />
    </div>
  );
}

function sum(numbers: number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}

interface RowRange {
  start: number;
  /** The first row that is no longer part of it. */
  end: number;
}

/** The rows that lie between two heights of the list. */
function findRows(heights: readonly number[], top: number, bottom: number): RowRange {
  let start = 0;
  let height = 0;
  while (start < heights.length && height + heights[start]! < top) height += heights[start++]!;
  let end = start;
  while (end < heights.length && height < bottom) height += heights[end++]!;
  return { start, end };
}

/** Visible rows are needed at once; those around them join a few at a time. */
function growTowards(kept: RowRange, visible: RowRange, current: RowRange): RowRange {
  const overlaps = current.start < visible.end && visible.start < current.end;
  const { start, end } = overlaps ? current : visible;
  return {
    start: Math.max(kept.start, Math.min(visible.start, start - rowsAFrame)),
    end: Math.min(kept.end, Math.max(visible.end, end + rowsAFrame)),
  };
}

/** A field takes over what was typed when it is left, so it is left before its row goes. */
function leaveDistantField(list: HTMLElement) {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement) || !list.contains(field)) return;
  const { top, bottom } = field.getBoundingClientRect();
  if (bottom < -keptAroundPx || top > innerHeight + keptAroundPx) field.blur();
}
