import { useEffect, useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';

/**
 * What the map tells under its header, in this order. A new kind of message is a row here; `notices.tell(kind,
 * text)` shows it in place of the former one of its kind.
 */
export const noticeKinds = {
  export: { tone: 'error', title: 'Download indisponível' },
  location: { tone: 'error', title: 'Localização indisponível' },
  storage: { tone: 'error', title: 'Memória do aparelho cheia' },
  selection: { tone: 'warn', title: 'Seleção indisponível', lastsMs: 5000 },
  done: { tone: 'success', lastsMs: 4000 },
  lookup: { tone: 'info' },
  boundaries: { tone: 'info', lastsMs: 4000 },
  layers: { tone: 'success' },
} as const satisfies Record<string, NoticeKindRow>;

export interface NoticeKindRow {
  tone: 'error' | 'warn' | 'success' | 'info';
  /** Stands over the text; such a notice says that a tap closes it. */
  title?: string;
  /** It goes by itself. */
  lastsMs?: number;
}

export type NoticeKind = keyof typeof noticeKinds;

export interface MapNotices {
  texts: Partial<Record<NoticeKind, string>>;
  tell: (kind: NoticeKind, text: string) => void;
  clear: (kind: NoticeKind) => void;
}

export function useMapNotices(): MapNotices {
  const { value, update } = useLatestState<MapNotices['texts']>(() => ({}));
  const controls = useMemo(() => {
    const timers = new Map<NoticeKind, ReturnType<typeof setTimeout>>();
    const set = (kind: NoticeKind, text: string | undefined) => {
      clearTimeout(timers.get(kind));
      update((texts) => (texts[kind] === text ? texts : { ...texts, [kind]: text }));
    };
    return {
      clear: (kind: NoticeKind) => set(kind, undefined),
      tell(kind: NoticeKind, text: string) {
        set(kind, text);
        const { lastsMs }: NoticeKindRow = noticeKinds[kind];
        if (lastsMs)
          timers.set(
            kind,
            setTimeout(() => set(kind, undefined), lastsMs),
          );
      },
      stop: () => timers.forEach(clearTimeout),
    };
  }, [update]);
  useEffect(() => controls.stop, [controls]);
  return useMemo(() => ({ texts: value, tell: controls.tell, clear: controls.clear }), [value, controls]);
}
