/*
 * Runs the photo report in a real browser, since it needs a canvas to draw JPEGs and the browser's
 * own decoding to measure them. drawPhoto makes the pictures and photographed pairs each with a
 * point of the same id. The tests then count pages in the finished PDF, or ask readJpegSize for a
 * size directly.
 */
import { expect, test } from 'vitest';
import type { PhotoEntry } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { fullCompanyInfo, longPropertyInfo } from '../documents/surveys.testkit';
import { buildPhotoReportPdf, readJpegSize } from './simplePhotoReport';

function drawPhoto(width: number, height: number): string {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#3b7a57';
  context.fillRect(0, 0, width, height);
  context.fillStyle = '#f5deb3';
  context.fillRect(width / 3, height / 3, width / 3, height / 3);
  return canvas.toDataURL('image/jpeg', 0.82);
}

function photographed(...dataUrls: string[]) {
  const points = dataUrls.map((_, i) =>
    testPoint(500_000 + i, 8_000_000, { id: `p${i}`, name: `DMW7-M-010${i}` }),
  );
  const photos = new Map(
    dataUrls.map((dataUrl, i): [string, PhotoEntry] => [`p${i}`, { pointId: `p${i}`, dataUrl, note: '' }]),
  );
  return { points, photos };
}

test('one broken photo does not cost the report', async () => {
  const jpeg = drawPhoto(1024, 768);
  const { points, photos } = photographed(jpeg, 'data:image/jpeg;base64,AAAA', '', drawPhoto(600, 1000));
  // Long enough to need one further page.
  photos.get('p3')!.note = 'Marco de concreto em bom estado. '.repeat(80);
  const bytes = await buildPhotoReportPdf(points, photos, longPropertyInfo, fullCompanyInfo);
  const text = new TextDecoder('latin1').decode(bytes);
  // The cover, one page for each of the three entries with a data URL, the broken one included,
  // and one for the rest of the note. The empty entry gets none.
  expect(text.match(/\/Type \/Page\b/g)).toHaveLength(5);
});

test('no photo gives no bytes', async () => {
  const { points, photos } = photographed('');
  expect(await buildPhotoReportPdf(points, photos, longPropertyInfo, fullCompanyInfo)).toHaveLength(0);
});

test('a photo tells its size undecoded, unless it may be turned', () => {
  const photo = drawPhoto(600, 1000);
  expect(readJpegSize(photo)).toEqual({ w: 600, h: 1000 });
  const [, content = ''] = photo.split(',');
  // An Exif segment of the least content: its marker, a length of 10 that counts its own two
  // bytes, and eight bytes. It goes right after the start marker, so it is met before the size.
  const exif = '\xff\xe1\x00\x0aExif\0\0\0\0';
  const turned = btoa(atob(content).replace('\xff\xd8', `\xff\xd8${exif}`));
  expect(readJpegSize(`data:image/jpeg;base64,${turned}`)).toBeUndefined();
  const others = [
    '',
    'data:image/jpeg;base64,AAAA',
    'data:image/jpeg;base64,/9j/4AAA',
    'data:image/png;base64,iVBORw0K',
  ];
  expect(others.map(readJpegSize)).toEqual(others.map(() => undefined));
});
