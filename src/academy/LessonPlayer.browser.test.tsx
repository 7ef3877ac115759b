/*
 * Checks the player with a recorded clip in a real browser: where it starts, what it reports on
 * leaving and at the end, and what it shows when files fail or do not exist. Media comes from a
 * spied resolver that each test may override, and callbacks are plain mocks, so nothing is stored.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { academyLessons } from './catalogue';
import { recordClip } from './fixtures/clip.testkit';
import { LessonPlayer } from './LessonPlayer';
import { resolveLessonMedia } from './lessonMedia';

vi.mock('./lessonMedia', { spy: true });

const lesson = academyLessons[0]!;
/**
 * Holds a valid cue, so that the captions load and no warning gets in the way of the other tests.
 */
const captionsUrl = URL.createObjectURL(new Blob(['WEBVTT\n\n00:00.000 --> 00:09.000\nOlá']));
/**
 * Filled before the first test, because recording is asynchronous; the clip is then shared by all
 * tests.
 */
let videoUrl = '';

beforeAll(async () => {
  videoUrl = await recordClip();
});

beforeEach(() => {
  // Set again before each test, since some of them replace it with broken media or none.
  vi.mocked(resolveLessonMedia).mockReturnValue({ videoUrl, captionsUrl, transcript: 'Linha 1\nLinha 2' });
});

async function showPlayer(initialPositionSec?: number) {
  const onProgress = vi.fn();
  const onComplete = vi.fn();
  const player = await render(
    <LessonPlayer
      lesson={lesson}
      initialPositionSec={initialPositionSec}
      onProgress={onProgress}
      onComplete={onComplete}
    />,
  );
  // Searched within this player's own container, as one test has two players on the page.
  const video = player.container.querySelector('video');
  // Playing without a user gesture may be refused unless the video is muted.
  if (video) video.muted = true;
  // Is null when the lesson has no media, in spite of the assertion; the last test relies on that.
  return { player, video: video!, onProgress, onComplete };
}

/**
 * Its disappearance means that the metadata is in and the start position has been applied.
 */
const loading = page.getByText('Carregando aula…');

test('a lesson starts where it was left and reports where it is left again', async () => {
  const { player, video, onProgress } = await showPlayer(0.6);
  await expect.element(loading).not.toBeInTheDocument();
  expect(video.currentTime).toBeCloseTo(0.6, 1);
  video.currentTime = 0.2;
  await player.unmount();
  const [positionSec, durationSec, maxPositionSec] = onProgress.mock.lastCall!;
  expect(positionSec).toBeCloseTo(0.2, 1);
  // Left at 0.2 after starting at 0.6: the furthest point must not go back with the position.
  expect(maxPositionSec).toBeCloseTo(0.6, 1);
  expect(durationSec).toBe(video.duration);
});

test('a lesson played to its end is complete, once', async () => {
  const { video, onProgress, onComplete } = await showPlayer(0.9);
  await expect.element(loading).not.toBeInTheDocument();
  await video.play();
  // The clip plays in real time, so the wait gets up to ten seconds.
  await vi.waitFor(() => expect(onComplete).toHaveBeenCalledWith(video.duration), 10_000);
  expect(onProgress.mock.lastCall![0]).toBeCloseTo(video.duration, 1);
  // Goes back a little and reaches the end a second time, which must not report completion again.
  video.currentTime = video.duration - 0.2;
  await video.play();
  await vi.waitFor(() => expect(video.ended).toBe(true), 10_000);
  expect(onComplete).toHaveBeenCalledOnce();
});

test('starting a lesson pauses the one that plays', async () => {
  const first = await showPlayer();
  const second = await showPlayer();
  // A looping video does not stop at its end, so a pause can come only from the other player
  // starting.
  first.video.loop = true;
  await first.video.play();
  await second.video.play();
  await vi.waitFor(() => expect(first.video.paused).toBe(true));
  expect(second.video.paused).toBe(false);
});

test('files that do not load are named', async () => {
  vi.mocked(resolveLessonMedia).mockReturnValue({ videoUrl, captionsUrl: 'blob:gone' });
  const { player } = await showPlayer();
  await expect.element(page.getByRole('alert')).toHaveTextContent('A legenda não carregou.');
  // Removes the first alert, so that the next check finds a single one.
  await player.unmount();
  vi.mocked(resolveLessonMedia).mockReturnValue({ videoUrl: 'blob:gone', captionsUrl });
  await showPlayer();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Não foi possível carregar a aula');
});

test('a lesson without media says that it is being made', async () => {
  vi.mocked(resolveLessonMedia).mockReturnValue(null);
  const { video } = await showPlayer();
  await expect.element(page.getByText('Aula em produção')).toBeVisible();
  expect(video).toBeNull();
});
