/*
 * Runs the photo screen in a browser with takePhoto mocked, so that each test decides when a
 * picture arrives and how it ends. Host plays the parent that owns the map of photos, and copies
 * it to a variable that the tests read. The cases cover photos that overlap, fail, are canceled,
 * or arrive while the user is leaving or has left.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { PhotoMap } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import type { PhotoResult, takePhoto as TakePhoto } from '../platform/pictures/photos';
import { PhotoReportScreen } from './PhotoReportScreen';

/**
 * Hoisted, because vi.mock is moved above the imports and its factory needs this function.
 */
const takePhoto = vi.hoisted(() => vi.fn<typeof TakePhoto>());
vi.mock('../platform/pictures/photos', () => ({ takePhoto }));
beforeEach(() => {
  // Also drops answers queued with the "once" methods but not used, which would otherwise reach
  // the next test.
  takePhoto.mockReset();
});

const points = [1, 2].map((i) => testPoint(i, i, { id: `id${i}`, name: `M-0${i}` }));
let photos: PhotoMap;

function Host({ onBack = () => {} }) {
  const [map, setMap] = useState<PhotoMap>(new Map());
  // Renewed at each render, so it holds the map that the screen was last given.
  photos = map;
  return (
    <PhotoReportScreen
      points={points}
      photos={map}
      onPhotosChange={setMap}
      onDone={() => {}}
      onBack={onBack}
    />
  );
}

/** A photo that arrives when the test says so. */
function expectPhoto(): (result: PhotoResult) => void {
  // Replaced by the real resolver when the screen calls takePhoto; finishing before that does
  // nothing.
  let finish: (result: PhotoResult) => void = () => {};
  // Answers a single call, so this must be set up before the source is chosen, and once for each
  // photo.
  takePhoto.mockImplementationOnce((_source, onWorking) => {
    onWorking?.();
    return new Promise((resolve) => (finish = resolve));
  });
  // Looks up finish when called. Returning finish itself would hand out the empty function from
  // above.
  return (result) => finish(result);
}

const choose = async (button: string, source: string) => {
  // Both points offer the same button at first, so the first match is M-01 until it has a photo.
  await page.getByRole('button', { name: button }).first().click();
  await page.getByRole('button', { name: source }).click();
};

test('a photo joins its point and keeps the note written meanwhile', async () => {
  await render(<Host />);
  await expect.element(page.getByRole('button', { name: 'Concluir →' })).toBeVisible();
  const finishFirst = expectPhoto();
  await choose('Adicionar foto', 'Tirar foto com a câmera');
  expect(takePhoto.mock.calls[0]?.[0]).toBe('camera');
  await expect.element(page.getByText('Processando imagem…')).toBeVisible();
  finishFirst({ status: 'taken', dataUrl: 'data:image/jpeg;base64,AA' });
  await expect.element(page.getByRole('button', { name: 'Concluir com 1 foto →' })).toBeEnabled();

  const finishSecond = expectPhoto();
  await choose('Trocar', 'Escolher do álbum/galeria');
  // Typed while the new picture is pending: the result must take the new image but this note, not
  // the one from when the picture was chosen.
  await page.getByLabelText('Observação (opcional)').fill('Marco novo');
  finishSecond({ status: 'taken', dataUrl: 'data:image/jpeg;base64,BB' });
  await vi.waitFor(() =>
    expect([...photos.values()]).toEqual([
      { pointId: 'id1', dataUrl: 'data:image/jpeg;base64,BB', note: 'Marco novo' },
    ]),
  );

  await page.getByRole('button', { name: 'Remover' }).click();
  await vi.waitFor(() => expect(photos.size).toBe(0));
});

test('of two photos that are ready at once both join their points', async () => {
  await render(<Host />);
  const finishFirst = expectPhoto();
  await choose('Adicionar foto', 'Tirar foto com a câmera');
  const finishSecond = expectPhoto();
  await page.getByRole('button', { name: /^Adicionar foto.*M-02/ }).click();
  await page.getByRole('button', { name: 'Tirar foto com a câmera' }).click();
  // Both end with no wait between them, so a photo added to an outdated copy of the map would wipe
  // out the other.
  finishFirst({ status: 'taken', dataUrl: 'data:image/jpeg;base64,AA' });
  finishSecond({ status: 'taken', dataUrl: 'data:image/jpeg;base64,BB' });
  await expect.element(page.getByRole('button', { name: 'Concluir com 2 fotos →' })).toBeEnabled();
});

test('going back takes the photo along that is still being processed, and stays where it cannot be read', async () => {
  const photosAtLeaving = vi.fn<(pointIds: string[]) => void>();
  // Notes which points have a photo at the moment of leaving, which shows whether the photo was
  // stored before onBack ran.
  await render(<Host onBack={() => photosAtLeaving([...photos.keys()])} />);
  const back = page.getByRole('button', { name: 'Voltar' });
  const failFirst = expectPhoto();
  await choose('Adicionar foto', 'Escolher do álbum/galeria');
  await back.click();
  // The failure cancels the pending departure too, so the next photo needs a new tap on the back
  // button.
  failFirst({ status: 'unreadable' });
  await expect.element(page.getByText('Não foi possível processar a imagem. Tente novamente.')).toBeVisible();
  expect(photosAtLeaving).not.toHaveBeenCalled();

  const finishSecond = expectPhoto();
  await choose('Adicionar foto', 'Escolher do álbum/galeria');
  // Another one, given up, doesn't end the wait.
  takePhoto.mockResolvedValueOnce({ status: 'canceled' });
  await choose('Adicionar foto', 'Escolher do álbum/galeria');
  await back.click();
  expect(photosAtLeaving).not.toHaveBeenCalled();
  finishSecond({ status: 'taken', dataUrl: 'data:image/jpeg;base64,AA' });
  // Exactly one call, with the photo already in the map.
  await vi.waitFor(() => expect(photosAtLeaving.mock.calls).toEqual([[['id1']]]));
});

test('only a picture that cannot be read is reported', async () => {
  await render(<Host />);
  takePhoto.mockResolvedValueOnce({ status: 'unreadable' });
  await choose('Adicionar foto', 'Escolher do álbum/galeria');
  const message = page.getByText('Não foi possível processar a imagem. Tente novamente.');
  await expect.element(message).toBeVisible();
  takePhoto.mockResolvedValueOnce({ status: 'canceled' });
  await choose('Adicionar foto', 'Tirar foto com a câmera');
  // Gone because tapping the add button clears the old failure; the canceled picture brings no new
  // one.
  await expect.element(message).not.toBeInTheDocument();
  expect(photos.size).toBe(0);
});

test('a picture that cannot be read is still reported when another one has arrived', async () => {
  await render(<Host />);
  const failFirst = expectPhoto();
  await choose('Adicionar foto', 'Escolher do álbum/galeria');
  const finishSecond = expectPhoto();
  // Started before the first one fails, since starting later would clear the message that this
  // test looks for.
  await choose('Adicionar foto', 'Escolher do álbum/galeria');
  failFirst({ status: 'unreadable' });
  finishSecond({ status: 'taken', dataUrl: 'data:image/jpeg;base64,AA' });
  await expect.element(page.getByRole('button', { name: 'Concluir com 1 foto →' })).toBeEnabled();
  await expect.element(page.getByText('Não foi possível processar a imagem. Tente novamente.')).toBeVisible();
});

test('a photo that arrives after the screen was left belongs to no project', async () => {
  const onPhotosChange = vi.fn();
  const screen = await render(
    <PhotoReportScreen
      points={points}
      photos={new Map()}
      onPhotosChange={onPhotosChange}
      onDone={() => {}}
      onBack={() => {}}
    />,
  );
  const finish = expectPhoto();
  await choose('Adicionar foto', 'Tirar foto com a câmera');
  await screen.unmount();
  finish({ status: 'taken', dataUrl: 'data:image/jpeg;base64,AA' });
  // That nothing happens can't be waited for, so the late result gets a moment to do its work
  // before the check.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(onPhotosChange).not.toHaveBeenCalled();
});
