import {
  memo,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { findRows, growTowards, type RowRange } from './rowRange';
import styles from './WindowedList.module.css';

/** Lists up to this length stand in the page whole. */
const wholeListLimit = 30;
const rowsAtFirst = 2;
/** How far outside the screen rows are kept, so that a flick doesn't outrun them. */
const keptAroundPx = 600;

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
  /** The heights of the rows that were shown already, by the ids of their items. */
  const measured = useRef(new Map<string, number>());
  // Not listed anew while the list scrolls: each row that is shown puts its own height there.
  // biome-ignore lint/correctness/useExhaustiveDependencies: an estimate doesn't change while its item stays
  const heights = useMemo(
    () => items.map((item) => measured.current.get(idOf(item)) ?? estimateHeight(item)),
    [items],
  );
  const { start, end } = useRowsNearScreen(list, heights);
  useLayoutEffect(() => {
    // The first and the last child only hold the places of the rows that are missing.
    const rows = [...list.current!.children].slice(1, -1);
    for (const [index, row] of rows.entries()) {
      const { height } = row.getBoundingClientRect();
      heights[start + index] = height;
      measured.current.set(idOf(items[start + index]!), height);
    }
  });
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

/** The rows to show, a few more or fewer after each frame in which the page was scrolled. */
function useRowsNearScreen(list: RefObject<HTMLElement | null>, heights: readonly number[]): RowRange {
  const [range, setRange] = useState({ start: 0, end: rowsAtFirst });
  const end = Math.min(range.end, heights.length);
  const start = Math.min(range.start, end);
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
  return { start, end };
}

function sum(numbers: number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}

/** A field takes over what was typed when it is left, so it is left before its row goes. */
function leaveDistantField(list: HTMLElement) {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement) || !list.contains(field)) return;
  const { top, bottom } = field.getBoundingClientRect();
  if (bottom < -keptAroundPx || top > innerHeight + keptAroundPx) field.blur();
}
