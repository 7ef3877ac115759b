/*
 * Runs the whole academy screen in a real browser, with progress kept in real local storage. The
 * first test takes the lessons as they ship and checks the list, the counts and the search. The
 * second gives one lesson a recorded clip and follows its position from the closed player into
 * storage, through a second mount of the screen, and on to completion.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AcademyScreen } from './AcademyScreen';
import { recordClip } from './fixtures/clip.testkit';
import { resolveLessonMedia } from './lessonMedia';
import { loadAcademyProgress, saveLessonProgress } from './progress';

// With spy the module keeps its real code but its functions can be overridden, so the first test
// sees what the app itself would resolve.
vi.mock('./lessonMedia', { spy: true });

beforeEach(() => {
  localStorage.clear();
  // Drops the override of an earlier test and brings the real resolver back.
  vi.mocked(resolveLessonMedia).mockReset();
});

/**
 * Module sections start folded, and rows in a closed details element are not accessible; without
 * this option the locators would skip them.
 */
const hidden = { includeHidden: true };
const lessons = page.getByRole('listitem', hidden).getByRole('button', hidden);

test('the shipped lessons are listed as being made, and can be searched', async () => {
  // Has to come before the render, because the screen reads stored progress once, when it mounts.
  saveLessonProgress('ana', 'start-support', { completed: true });
  await render(<AcademyScreen userId="ana" onBack={vi.fn()} />);
  expect(lessons.elements()).toHaveLength(89);
  // This includes the lesson stored as completed: being done changes a row's label, but a row
  // without media stays disabled.
  expect(lessons.elements().every((lesson) => (lesson as HTMLButtonElement).disabled)).toBe(true);
  await page.getByRole('heading', { name: 'Primeiros passos e projetos' }).click();
  await expect
    .element(page.getByRole('button', { name: /^Acessar suporte e ajuda.* Concluída$/ }))
    .toBeVisible();
  await expect
    .element(page.getByRole('progressbar'))
    .toHaveAttribute('aria-valuetext', '1 de 89 aulas concluídas');
  await expect.element(page.getByRole('button', { name: 'Iniciar tour' })).toBeDisabled();

  // The capitals check that case is ignored. The locator must now match a single row, so this also
  // shows that the other 88 are gone.
  await page.getByRole('searchbox').fill('CONFRONTANTES');
  await expect
    .element(lessons)
    .toHaveAccessibleName(expect.stringMatching(/^Informar os confrontantes.* Em produção$/));
  // The search text is still in place, so both conditions apply and no lesson meets them.
  await page.getByRole('button', { name: 'CAD topográfico' }).click();
  await expect.element(page.getByText('Nenhuma aula encontrada')).toBeVisible();
  expect(page.getByRole('heading', { level: 3 }).elements()).toHaveLength(0);
});

test('a lesson that was stopped continues where it stood', async () => {
  const videoUrl = await recordClip();
  const captionsUrl = URL.createObjectURL(new Blob(['WEBVTT\n']));
  // A single lesson gets media, which makes it the one row that can be opened.
  vi.mocked(resolveLessonMedia).mockImplementation(({ id }) =>
    id === 'import-kml' ? { videoUrl, captionsUrl } : null,
  );
  const first = await render(<AcademyScreen onBack={vi.fn()} />);
  await page.getByRole('heading', { name: 'Importação e pontos' }).click();
  const row = page.getByRole('button', { name: /^Importar pontos de um KML.* Disponível$/ });
  await row.click();
  await expect.element(page.getByRole('region', { name: 'Aula selecionada' })).toHaveFocus();
  const video = document.querySelector('video')!;
  // The duration is NaN until the metadata is in. A position set earlier could be overwritten when
  // the player applies its own start.
  await vi.waitFor(() => expect(video.duration).toBeGreaterThan(1));
  video.currentTime = 0.7;
  // The clip has not been played; closing unmounts the video, and its cleanup reports 0.7 by
  // force.
  await page.getByRole('button', { name: 'Fechar aula' }).click();
  await expect.element(row).toHaveFocus();
  // The next render therefore starts with fresh state and can know the position only from storage.
  await first.unmount();

  await render(<AcademyScreen onBack={vi.fn()} />);
  await page.getByRole('button', { name: 'Retomar aula Importar pontos de um KML' }).click();
  await vi.waitFor(() => expect(document.querySelector('video')?.currentTime).toBeCloseTo(0.7, 1));

  const resumed = document.querySelector('video')!;
  // Browsers may refuse to play sound without a user gesture, but they let a muted video start.
  resumed.muted = true;
  await resumed.play();
  await expect
    .element(page.getByRole('button', { name: /^Importar pontos de um KML.* Concluída$/, ...hidden }))
    .toBeInTheDocument();
  // A finished lesson is no longer offered for resuming, even though it is still the one watched
  // last.
  await expect.element(page.getByText('Continuar assistindo')).not.toBeInTheDocument();
  await vi.waitFor(() =>
    expect(loadAcademyProgress().lessons['import-kml']).toMatchObject({
      completed: true,
      positionSec: resumed.duration,
    }),
  );
});
