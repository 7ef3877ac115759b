import { afterEach, expect, test, vi } from 'vitest';
import { loadImageElement, readFileAsDataUrl } from './browserPictures';
import { downscaleImage, prepareLetterhead } from './companyPictures';
import { captureVertexPhoto, compressVertexPhoto, takePhoto } from './photos';

/**
 * `vi.mock` is moved above the imports, so its factory can only use a variable that is hoisted
 * with it.
 */
const getPhoto = vi.hoisted(() => vi.fn());
vi.mock('@capacitor/camera', () => ({
  Camera: { getPhoto },
  CameraResultType: { DataUrl: 'dataUrl' },
  CameraSource: { Camera: 'CAMERA', Photos: 'PHOTOS' },
}));

afterEach(() => {
  // A `Capacitor` global left behind would send later calls of `takePhoto` to the camera plugin
  // instead of the file input.
  vi.unstubAllGlobals();
  getPhoto.mockReset();
});

/** Red on the left half, clear on the right. */
async function draw(width: number, height: number, type: string): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#ff0000';
  context.fillRect(0, 0, width / 2, height);
  // JPEG has no transparency: a canvas exports the clear half as black. Tests that expect white
  // there must start from a PNG.
  return canvas.convertToBlob({ type });
}

/** The same picture with a camera's note on how it was held. */
async function withOrientation(jpeg: Blob, orientation: number): Promise<Blob> {
  // 36 bytes: the mark takes 2, and the length of 34 counts itself and the rest. `DataView` writes
  // the high byte first, which agrees with the "MM" in 0x4d4d. The directory's offset of 8 counts
  // from byte 10, so its entry count stands at byte 18.
  const notes = new Uint8Array(36);
  const view = new DataView(notes.buffer);
  view.setUint16(0, 0xffe1);
  view.setUint16(2, 34);
  view.setUint32(4, 0x45786966);
  view.setUint32(10, 0x4d4d002a);
  view.setUint32(14, 8);
  view.setUint16(18, 1);
  view.setUint16(20, 0x0112);
  view.setUint16(22, 3);
  view.setUint32(24, 1);
  view.setUint16(28, orientation);
  const bytes = await jpeg.arrayBuffer();
  // The notes go right behind the two bytes that open a JPEG, where `readOrientation` starts to
  // look.
  return new Blob([bytes.slice(0, 2), notes, bytes.slice(2)], { type: 'image/jpeg' });
}

async function look(dataUrl: string) {
  const image = (await loadImageElement(dataUrl))!;
  const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
  const context = canvas.getContext('2d')!;
  context.drawImage(image, 0, 0);
  // `x` and `y` are shares from 0 to 1. Without the `- 1`, a share of 1 would read outside the
  // canvas and give clear black.
  const at = (x: number, y: number) => [
    ...context.getImageData(x * (canvas.width - 1), y * (canvas.height - 1), 1, 1).data,
  ];
  return { size: [canvas.width, canvas.height], topLeft: at(0, 0), topRight: at(1, 0), bottomLeft: at(0, 1) };
}

/**
 * A precision of -1 lets a channel differ by less than 5, as JPEG doesn't keep colours exactly;
 * opacity must match.
 */
const red = [expect.closeTo(255, -1), expect.closeTo(0, -1), expect.closeTo(0, -1), 255];
const white = [expect.closeTo(255, -1), expect.closeTo(255, -1), expect.closeTo(255, -1), 255];

test('a photo becomes a small JPEG, turned the way it was taken', async () => {
  const large = (await compressVertexPhoto(await draw(4000, 3000, 'image/png')))!;
  expect(large).toMatch(/^data:image\/jpeg/);
  expect(await look(large)).toMatchObject({ size: [1024, 768], topLeft: red, topRight: white });

  // Orientation 6 makes 1600 × 1200 upright 1200 × 1600, which 1024 / 1600 scales to 768 × 1024.
  const held = await withOrientation(await draw(1600, 1200, 'image/jpeg'), 6);
  const upright = (await compressVertexPhoto(held))!;
  // A quarter turn clockwise brings the left half to the top.
  expect(await look(upright)).toMatchObject({ size: [768, 1024], topLeft: red, topRight: red });

  expect((await look((await compressVertexPhoto(await draw(800, 600, 'image/jpeg')))!)).size).toEqual([
    800, 600,
  ]);
});

test('a signature keeps its transparency and small printable images stay as they are', async () => {
  const read = async (blob: Blob) => (await readFileAsDataUrl(blob))!;
  const clear = [0, 0, 0, 0];
  const large = (await downscaleImage(await read(await draw(3000, 1000, 'image/png'))))!;
  expect(await look(large)).toMatchObject({ size: [1600, 533], topLeft: [255, 0, 0, 255], topRight: clear });

  const webp = (await downscaleImage(await read(await draw(200, 200, 'image/webp'))))!;
  expect(webp).toMatch(/^data:image\/png/);
  expect((await look(webp)).topRight).toEqual(clear);

  // The data URL claims JPEG, but its bytes don't begin like one, so the picture is redrawn as
  // PNG.
  const misnamed = new Blob([await draw(200, 200, 'image/webp')], { type: 'image/jpeg' });
  expect(await downscaleImage(await read(misnamed))).toMatch(/^data:image\/png/);

  const jpeg = await draw(1200, 800, 'image/jpeg');
  expect(await downscaleImage(await read(jpeg))).toBe(await read(jpeg));
  const upright = await read(await withOrientation(jpeg, 1));
  expect(await downscaleImage(upright)).toBe(upright);

  const turned = (await downscaleImage(await read(await withOrientation(jpeg, 6))))!;
  expect(turned).toMatch(/^data:image\/png/);
  expect(await look(turned)).toMatchObject({ size: [800, 1200], topLeft: red, topRight: red });
});

test('of a letterhead that is only a head, documents get a page with it at the top', async () => {
  const prepare = async (width: number, height: number) => {
    const picture = (await readFileAsDataUrl(await draw(width, height, 'image/png')))!;
    return { picture, prepared: (await prepareLetterhead(picture))! };
  };
  const page = await prepare(1131, 1600);
  expect(page.prepared).toBe(page.picture);

  // The smaller scale wins: 1131 / 1600 makes the wide head about 170 px high, while the square
  // one stops at 12% of 1600, 192 px.
  for (const [width, height, headPx] of [
    [1600, 240, 170],
    [500, 500, 192],
  ] as const) {
    const image = (await loadImageElement((await prepare(width, height)).prepared))!;
    const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
    const context = canvas.getContext('2d')!;
    context.drawImage(image, 0, 0);
    // Green tells red from white, as both have full red. 40 px left of the middle lies in the red
    // half of even the 192 px wide head.
    const isRed = (y: number) => context.getImageData(canvas.width / 2 - 40, y, 1, 1).data[1]! < 100;
    expect([canvas.width, canvas.height]).toEqual([1131, 1600]);
    expect([isRed(5), isRed(headPx - 12), isRed(headPx + 12)]).toEqual([true, true, false]);
  }
});

test('files that are no pictures end in nothing', async () => {
  const jpeg = await draw(100, 100, 'image/jpeg');
  const damaged = [
    new Blob([]),
    new Blob(['%PDF-1.7'], { type: 'image/jpeg' }),
    jpeg.slice(0, 40, jpeg.type),
  ];
  for (const file of damaged) {
    expect(await compressVertexPhoto(file)).toBeNull();
    expect(await downscaleImage((await readFileAsDataUrl(file))!)).toBeNull();
  }
});

test('in a browser the photo comes from the file picker', async () => {
  const choose = async (source: 'camera' | 'gallery', file: File | null) => {
    const onWorking = vi.fn();
    const photo = takePhoto(source, onWorking);
    // `takePhoto` runs up to its first wait at once, so the input is already in the page.
    const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
    const hint = input.getAttribute('capture');
    if (file) {
      // A script can't construct a `FileList`, but a `DataTransfer` supplies one. Setting it fires
      // no event, hence the dispatch below.
      const list = new DataTransfer();
      list.items.add(file);
      input.files = list.files;
    }
    input.dispatchEvent(new Event(file ? 'change' : 'cancel'));
    const result = await photo;
    expect(document.querySelector('input[type=file]')).toBeNull();
    return { hint, result, files: onWorking.mock.calls.map(([given]) => given) };
  };
  const file = new File([await draw(100, 100, 'image/png')], 'marco.png', { type: 'image/png' });
  expect(await choose('camera', file)).toEqual({
    hint: 'environment',
    result: { status: 'taken', dataUrl: expect.stringMatching(/^data:image\/jpeg/) },
    files: [file],
  });
  expect(await choose('gallery', null)).toEqual({ hint: null, result: { status: 'canceled' }, files: [] });
  const text = new File(['texto'], 'nota.txt');
  expect((await choose('gallery', text)).result).toEqual({ status: 'unreadable' });
});

test('a picker that was left without a word ends with the next one', async () => {
  const left = takePhoto('gallery');
  const next = takePhoto('gallery');
  // Opening the second picker finishes the first, which has no file and so resolves as canceled
  // before any event is sent.
  expect(await left).toEqual({ status: 'canceled' });
  const inputs = document.querySelectorAll('input[type=file]');
  expect(inputs).toHaveLength(1);
  inputs[0]!.dispatchEvent(new Event('cancel'));
  expect(await next).toEqual({ status: 'canceled' });
});

test('in the phone shell the photo comes from its camera service', async () => {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true });
  getPhoto.mockResolvedValueOnce({ dataUrl: 'data:image/jpeg;base64,AAAA' });
  expect(await takePhoto('gallery')).toEqual({ status: 'taken', dataUrl: 'data:image/jpeg;base64,AAAA' });
  expect(getPhoto).toHaveBeenCalledWith({
    source: 'PHOTOS',
    resultType: 'dataUrl',
    quality: 82,
    width: 1024,
    correctOrientation: true,
  });
  // Not just once: both calls below must meet the failure.
  getPhoto.mockRejectedValue(new Error('User cancelled photos app'));
  expect(await takePhoto('camera')).toEqual({ status: 'canceled' });
  expect(await captureVertexPhoto('camera')).toBeNull();
});
