/*
 * Chooses what a lesson shows: a notice while it has no media, an error once its video has failed,
 * or otherwise the video itself. The transcript stands apart from that choice and remains readable
 * in all three cases. Positions and completion pass straight through to the caller.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { Notice } from '../ui/Notice';
import type { AcademyLesson } from './catalogue';
import styles from './LessonPlayer.module.css';
import { LessonVideo } from './LessonVideo';
import { resolveLessonMedia } from './lessonMedia';

interface LessonPlayerProps {
  lesson: AcademyLesson;
  initialPositionSec?: number;
  onProgress: (positionSec: number, durationSec: number, maxPositionSec: number) => void;
  onComplete: (durationSec: number) => void;
  /**
   * Without it the bar with the close button is left out.
   */
  onClose?: () => void;
}

/** Plays one lesson and reports how far it got; storing that is up to whoever shows it. */
export function LessonPlayer({
  lesson,
  initialPositionSec = 0,
  onProgress,
  onComplete,
  onClose,
}: LessonPlayerProps) {
  const media = resolveLessonMedia(lesson);
  // Keeps the URL that failed instead of a flag, so the error ends by itself when the lesson
  // resolves to another URL. For the same URL it lasts until the player is mounted anew, as by
  // closing and reopening the lesson.
  const [failedUrl, setFailedUrl] = useState<string>();
  // Falls back to the transcript in the catalogue, so the text can be read even when no media
  // resolves.
  const transcript = media?.transcript ?? lesson.media?.transcript;
  return (
    <section className={styles.player} aria-label="Reprodutor da aula">
      {onClose && (
        <div className={styles.bar}>
          <span>Reprodutor da aula</span>
          <button type="button" aria-label="Fechar aula" onClick={onClose}>
            <X size={22} />
          </button>
        </div>
      )}
      {!media && (
        <Notice>
          <strong>Aula em produção</strong>
          <p>Este conteúdo será disponibilizado em breve.</p>
        </Notice>
      )}
      {media && media.videoUrl === failedUrl && (
        <Notice tone="error">
          <strong>Não foi possível carregar a aula</strong>
          <p>Verifique sua conexão e tente abrir o vídeo novamente.</p>
        </Notice>
      )}
      {media && media.videoUrl !== failedUrl && (
        <LessonVideo
          key={`${lesson.id} ${media.videoUrl}`}
          media={media}
          initialPositionSec={initialPositionSec}
          onProgress={onProgress}
          onComplete={onComplete}
          onFail={() => setFailedUrl(media.videoUrl)}
        />
      )}
      {transcript && (
        <details className={styles.transcript}>
          <summary>Transcrição da aula</summary>
          <p>{transcript}</p>
        </details>
      )}
    </section>
  );
}
