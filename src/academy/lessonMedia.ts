import { settings } from '../platform/settings';
import type { AcademyLesson } from './catalogue';

/** Where a lesson's files are, checked and ready to load. */
export interface ResolvedLessonMedia {
  videoUrl: string;
  captionsUrl: string;
  posterUrl?: string;
  transcript?: string;
}

const leavesTheFolder = /\.\.|\\|%2e|%2f|%5c|^[a-z][a-z\d+.-]*:/i;

/** The address of a media file, or null when the path could lead out of the media base. */
export function resolveAcademyMediaUrl(base: string, path: string): string | null {
  const relative = path.trim().replace(/^\/+/, '');
  if (!relative || leavesTheFolder.test(relative)) return null;
  try {
    const folder = new URL(base);
    const url = new URL(relative, folder);
    const isInside =
      url.protocol === 'https:' && url.origin === folder.origin && url.pathname.startsWith(folder.pathname);
    return isInside ? url.href : null;
  } catch {
    return null;
  }
}

/** The lesson's media, or null while it cannot be played. */
export function resolveLessonMedia(
  { status, media }: AcademyLesson,
  base = settings.academyMediaBaseUrl,
): ResolvedLessonMedia | null {
  if (status !== 'ready' || !media || !base) return null;
  const videoUrl = resolveAcademyMediaUrl(base, media.videoPath);
  const captionsUrl = resolveAcademyMediaUrl(base, media.captionsPath);
  const posterUrl =
    media.posterPath === undefined ? undefined : resolveAcademyMediaUrl(base, media.posterPath);
  if (!videoUrl || !captionsUrl || posterUrl === null) return null;
  return { videoUrl, captionsUrl, posterUrl, transcript: media.transcript };
}
