import { formatDay } from '../../../core/dates';
import { releaseIndexOf } from '../releases/releaseOrder';
import { dateOfRelease, isLandsatRelease, type WaybackRelease } from '../releases/releases';
import type { TimelineState } from '../timelineState';

const dateFormat = new Intl.DateTimeFormat('pt-BR', {
  day: '2-digit',
  month: 'short',
  year: 'numeric',
  timeZone: 'UTC',
});

/** A day as "05 de mar. de 2019"; a text that is no date stays as it is. */
export function formatReleaseDate(text: string | undefined): string {
  if (!text) return 'Não informada';
  const time = Date.parse(text);
  return Number.isNaN(time) ? text : dateFormat.format(time);
}

/** What is known of a picture's date, to be told in words that don't pass one kind of date for another. */
interface PictureDay {
  kind: 'mosaic' | 'taken' | 'published';
  /** The day in words; the year of a mosaic. */
  day: string;
}

export function dayOfPicture(release: WaybackRelease): PictureDay {
  const { acquisitionDate, releaseDate } = release;
  if (isLandsatRelease(release)) return { kind: 'mosaic', day: dateOfRelease(release).slice(0, 4) };
  return acquisitionDate
    ? { kind: 'taken', day: formatReleaseDate(acquisitionDate) }
    : { kind: 'published', day: formatReleaseDate(releaseDate) };
}

/** The day when a picture was taken, or the year of a mosaic. */
export function describeAcquisition(release: WaybackRelease | undefined, fallback = 'Não informada'): string {
  if (!release) return fallback;
  const { kind, day } = dayOfPicture(release);
  return { mosaic: `mosaico anual de ${day}`, taken: day, published: fallback }[kind];
}

/** The day when a picture was taken, short enough for two side by side: 05/03/2019. */
export function shortAcquisition(release: WaybackRelease | undefined): string {
  if (!release) return '…';
  if (isLandsatRelease(release)) return `${dateOfRelease(release).slice(0, 4)} (mosaico anual)`;
  return release.acquisitionDate ? formatDay(release.acquisitionDate) : 'sem data';
}

export function formatResolution(metres: number): string {
  return `${metres.toLocaleString('pt-BR', { maximumFractionDigits: 2 })} m/pixel`;
}

/** The selected picture, as the slider of the dates is read aloud. */
export function describeSelected(release: WaybackRelease | undefined, index: number, count: number): string {
  if (!release) return 'Nenhuma imagem histórica selecionada';
  const { kind, day } = dayOfPicture(release);
  const texts = {
    mosaic: `mosaico anual de ${day}`,
    taken: `adquirida em ${day}`,
    published: `publicada em ${day}; aquisição não informada`,
  };
  return `Imagem ${index + 1} de ${count}, ${texts[kind]}`;
}

export const loadingOthers = 'Carregando outras datas…';

/** What the timeline is doing. */
interface TimelineProgress
  extends Pick<TimelineState, 'isCatalogBusy' | 'isListPartial' | 'playback' | 'displayed'> {
  isBuffering: boolean;
}

/** `ordered` has the pictures, oldest first. */
export function describeProgress(
  { isCatalogBusy, isListPartial, isBuffering, playback, displayed }: TimelineProgress,
  ordered: readonly WaybackRelease[],
  selected: WaybackRelease | undefined,
): string {
  if (isCatalogBusy) return 'Consultando acervo…';
  if (isBuffering) {
    if (!selected) return 'Preparando imagem selecionada';
    const { kind, day } = dayOfPicture(selected);
    return `Preparando ${kind === 'published' ? `imagem publicada em ${day}` : day}`;
  }
  if (playback.playRequested) return 'Reproduzindo';
  if (isListPartial) return loadingOthers;
  const index = releaseIndexOf(ordered, displayed?.releaseNumber);
  return displayed && index >= 0 ? `Imagem ${index + 1} de ${ordered.length}` : 'Selecione uma data';
}
