import { type OptionalText, trimOrEmpty } from '../texts';

/** Printed for a missing text or value in reports and tables. */
export const missingMark = '—';
export const notInformedText = 'Não informado';
/** A line left to be filled by hand. */
export const handwritingLine = '_'.repeat(30);
/** Joins "encerra" and "se" so that the line never breaks between them. */
export const laudoNonBreakingHyphen = '\u2011';

export function formatTextOrDash(text: OptionalText): string {
  return trimOrEmpty(text) || missingMark;
}

export function formatTextOrNotInformed(text: OptionalText): string {
  return trimOrEmpty(text) || notInformedText;
}

export function formatTextOrBlankLine(text: OptionalText): string {
  return trimOrEmpty(text) || handwritingLine;
}

/** Municipality and state. */
export function formatPlace(
  { municipio, uf }: { municipio?: string; uf?: string },
  separator: '/' | ' / ' = '/',
): string {
  return `${formatTextOrDash(municipio)}${separator}${formatTextOrDash(uf)}`;
}

/** The same within a sentence, which leaves out what is missing. */
export function joinPlace({ municipio, uf }: { municipio?: string; uf?: string }): string {
  return [municipio, uf].map(trimOrEmpty).filter(Boolean).join('/');
}

const shortBlankLine = '______';

/** Where a document is signed; a line to be filled by hand where nobody said it. */
export function signingPlace({ localLaudo }: { localLaudo: string }): string {
  return localLaudo.trim() || shortBlankLine;
}

/** Where and when a memorial is signed. */
export function signingPlaceAndDate(info: { localLaudo: string; dataLaudo: string }): string {
  return `${signingPlace(info)}, ${info.dataLaudo.trim() || shortBlankLine}`;
}

export function formatFusoSystemOrDash(system: OptionalText): string {
  return replaceZoneWithFuso(formatTextOrDash(system));
}

/** For the letter to the registry office, which also says "fuso" where a file wrote "zona"; reports keep that word. */
export function formatFusoSystemOrNotInformed(system: OptionalText): string {
  return formatTextOrNotInformed(system).replace(/\bzon[ea]s?\b/gi, 'fuso');
}

export function replaceZoneWithFuso(system: string): string {
  return system.replace(/\bzone\b/gi, 'fuso');
}

export function formatCoordinateSystemLabel(system: string): string {
  return replaceZoneWithFuso(system)
    .replace(/\s*_\s*/g, ' / ')
    .replace(/\s{2,}/g, ' ')
    .trim();
}
