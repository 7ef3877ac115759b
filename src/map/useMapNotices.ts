import { useEffect, useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';

/** How long a notice stays that disappears by itself: a word of success, and what takes some reading. */
export const briefNoticeMs = 4000;
export const longNoticeMs = 8000;
/** What reading takes: a longer text stays longer. */
const readingMsPerCharacter = 50;

/**
 * The messages under the map's header, in this order. A new kind of message is a row here; `notices.tell(kind, text)`
 * shows one in place of the former one of its kind.
 */
export const noticeKinds = {
  export: { tone: 'error', title: 'Download indisponível' },
  storage: { tone: 'error', title: 'Memória do aparelho cheia' },
  place: { tone: 'warn', title: 'Confira a geometria' },
  selection: { tone: 'warn', title: 'Seleção indisponível', lastsMs: 5000 },
  review: { tone: 'warn', title: 'Levantamento temporal', lastsMs: longNoticeMs },
  done: { tone: 'success', lastsMs: briefNoticeMs },
  lookup: { tone: 'info' },
  boundaries: { tone: 'info', lastsMs: briefNoticeMs },
  basemap: { tone: 'info' },
  layers: { tone: 'success' },
} as const satisfies Record<string, NoticeKindRow>;

export interface NoticeKindRow {
  tone: 'error' | 'warn' | 'success' | 'info';
  /** A heading over the text. A notice with a heading also says that a tap closes it. */
  title?: string;
  /** After this time the notice disappears by itself. */
  lastsMs?: number;
}

export type NoticeKind = keyof typeof noticeKinds;

interface NoticeOptions {
  /** For a notice that disappears by itself, though others of its kind stay. */
  lastsMs?: number;
  /** Called at a tap: tries again what has failed. */
  retry?: () => void;
}

interface ShownNotice extends Pick<NoticeOptions, 'retry'> {
  text: string;
}

type ShownNotices = Partial<Record<NoticeKind, ShownNotice>>;

export interface MapNotices {
  shown: ShownNotices;
  tell: (kind: NoticeKind, text: string, options?: NoticeOptions) => void;
  clear: (kind: NoticeKind) => void;
}

export function useMapNotices(): MapNotices {
  const { value: shown, update } = useLatestState<ShownNotices>(() => ({}));
  const { stop, tell, clear } = useMemo(() => {
    const timers = new Map<NoticeKind, ReturnType<typeof setTimeout>>();
    const show = (kind: NoticeKind, notice?: ShownNotice) => {
      clearTimeout(timers.get(kind));
      update((notices) => (isSame(notices[kind], notice) ? notices : { ...notices, [kind]: notice }));
    };
    return {
      clear: (kind: NoticeKind) => show(kind),
      tell(kind: NoticeKind, text: string, { lastsMs: ownMs, retry }: NoticeOptions = {}) {
        show(kind, { text, retry });
        const { lastsMs = ownMs }: NoticeKindRow = noticeKinds[kind];
        const readMs = text.length * readingMsPerCharacter;
        if (lastsMs) timers.set(kind, setTimeout(show, Math.max(lastsMs, readMs), kind));
      },
      stop: () => timers.forEach(clearTimeout),
    };
  }, [update]);
  useEffect(() => stop, [stop]);
  return { shown, tell, clear };
}

const isSame = (one?: ShownNotice, other?: ShownNotice) =>
  one?.text === other?.text && one?.retry === other?.retry;
