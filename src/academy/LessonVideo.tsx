/*
 * Plays one video and turns its events into progress reports. Loaded metadata starts the reporter
 * and sets the position; after that, time updates offer progress which the reporter may hold back,
 * while a pause, the end, leaving the app and unmounting force a report. The end also sends
 * completion, at most once per mount.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { onAppLeaving } from '../platform/device/appLeaving';
import { Notice } from '../ui/Notice';
import styles from './LessonVideo.module.css';
import type { ResolvedLessonMedia } from './lessonMedia';
import { createProgressReporter } from './progressReporter';

interface LessonVideoProps {
  media: ResolvedLessonMedia;
  initialPositionSec: number;
  onProgress: (positionSec: number, durationSec: number, maxPositionSec: number) => void;
  onComplete: (durationSec: number) => void;
  onFail: () => void;
}

/** One showing of a lesson's video. */
export function LessonVideo({ media, initialPositionSec, onProgress, onComplete, onFail }: LessonVideoProps) {
  const videoRef = useRef<HTMLVideoElement>(null);
  // State with an initializer creates one reporter per mount and keeps it across renders.
  const [reporter] = useState(createProgressReporter);
  const [isLoaded, setLoaded] = useState(false);
  const [isWithoutCaptions, setWithoutCaptions] = useState(false);
  // A ref, because it must be readable at once in the next event and changes nothing on screen.
  const isCompletionSent = useRef(false);

  const report = (video: HTMLVideoElement, isForced: boolean) => {
    // No result means there is nothing to report now. Time updates come several times a second,
    // and without this gate each would reach the caller.
    const progress = reporter.next(video, isForced);
    if (progress) onProgress(progress.positionSec, progress.durationSec, progress.maxPositionSec);
  };
  // Lets the effect below run just once and still call the latest onProgress.
  const reportLast = useEffectEvent((video: HTMLVideoElement) => report(video, true));

  useEffect(() => {
    // Taken now, because React has already cleared the ref when the cleanup runs on unmount.
    const video = videoRef.current!;
    const leave = () => reportLast(video);
    const stop = onAppLeaving(leave);
    return () => {
      stop();
      leave();
    };
  }, []);

  return (
    <>
      <div className={styles.screen}>
        <video
          ref={videoRef}
          className={styles.video}
          data-lesson-video
          src={media.videoUrl}
          poster={media.posterUrl}
          crossOrigin="anonymous"
          preload="metadata"
          controls
          playsInline
          onLoadedMetadata={({ currentTarget: video }) => {
            // Seeking has to wait for the metadata, as the duration is unknown before. A start of
            // 0 needs no seek.
            const start = reporter.start(video, initialPositionSec);
            if (start > 0) video.currentTime = start;
            setLoaded(true);
          }}
          onPlay={({ currentTarget: video }) => pauseOtherLessons(video)}
          onTimeUpdate={({ currentTarget: video }) => report(video, false)}
          onPause={({ currentTarget: video }) => report(video, true)}
          onEnded={({ currentTarget: video }) => {
            // The last progress goes out before completion, so that its completed: false does not
            // overwrite the completion just stored.
            report(video, true);
            // Written as a negation to catch NaN too: NaN > 0 is false, so an unknown duration
            // stops here just as 0 does, whereas a test for <= 0 would let it through.
            if (isCompletionSent.current || !(video.duration > 0)) return;
            isCompletionSent.current = true;
            onComplete(video.duration);
          }}
          onError={onFail}
        >
          <track
            kind="captions"
            src={media.captionsUrl}
            srcLang="pt-BR"
            label="Português (Brasil)"
            default
            ref={(track) => {
              // React itself does not listen to the errors of a track.
              const fail = () => setWithoutCaptions(true);
              track?.addEventListener('error', fail);
              // This ref function is new on every render, so React runs the cleanup and attaches
              // it again; without the removal, listeners would pile up.
              return () => track?.removeEventListener('error', fail);
            }}
          />
          Seu navegador não suporta a reprodução deste vídeo.
        </video>
        {!isLoaded && (
          <p className={styles.loading} role="status">
            Carregando aula…
          </p>
        )}
      </div>
      {isWithoutCaptions && (
        <Notice tone="warn">A legenda não carregou. Verifique a conexão antes de continuar esta aula.</Notice>
      )}
    </>
  );
}

/**
 * Searches the whole document by the data attribute, so it also reaches players that know nothing
 * of each other. Pausing one fires its own pause event, which in turn reports its position.
 */
function pauseOtherLessons(playing: HTMLVideoElement) {
  for (const video of document.querySelectorAll<HTMLVideoElement>('video[data-lesson-video]')) {
    if (video !== playing && !video.paused) video.pause();
  }
}
