import type { WatchedFarm } from './watchlist';

/** "2026-12-27", with or without a time, as "27/12/2026"; any other text as it stands. */
export function formatDay(date: string): string {
  return date.replace(/^(\d{4})-(\d\d)-(\d\d).*/s, '$3/$2/$1');
}

/** Registries without names call every property alike: its code tells it apart. */
export function nameFarm({ titulo, sourceLabel, codigo }: WatchedFarm): string {
  return titulo === sourceLabel ? codigo || titulo : titulo;
}
