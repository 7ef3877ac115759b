import { readImages, takeOutImages } from './packImages';
import type { PdfMaker, PdfMakers, PdfRequest } from './pdfMakers';
import { askPrintShop } from './printShop';

/**
 * Every PDF of the program is made in one worker, beside the page's own work.
 *
 * To add a document:
 * 1. Write its builder in the room that it belongs to, as a function of plain records, lists, maps and texts that
 *    answers a layout definition (`flowDocument`), drawn sheets (`sheetDocument`) or components
 *    (`componentDocument`; such a file is named …Pdf). It runs in the worker and uses nothing of the
 *    page (document, window, localStorage): fetch pictures, settings and the profile's signature before, and pass
 *    them along.
 * 2. Give it a row in the room's table of makers: that of `reports/` is `reportMakers.ts`. The row loads the builder
 *    with `import()`, so that no document brings the others along. Its name is its own among all rooms. A room's
 *    first table joins the others in `makeRequestedPdf.ts`.
 * 3. Call `pdfMakerFor<typeof roomMakers>()` once in the file that the screens use (import the table as a type), and
 *    what it answers with the document's name and facts.
 *
 * Pictures are passed as data URLs, anywhere in the facts; the builder receives a short name in the place of each
 * and puts it where the picture goes. A damaged picture counts as none.
 */
export function pdfMakerFor<Makers extends PdfMakers>() {
  return <Name extends keyof Makers & string>(name: Name, ...facts: FactsOf<Makers[Name]>) =>
    makePdf(name, facts);
}

type FactsOf<Maker> = Maker extends PdfMaker<infer Facts> ? Facts : never;

/**
 * After printing so many characters of packed pictures, or so many texts (those of some 800 vertices), a worker is
 * replaced, because its memory doesn't shrink again.
 */
const mostPictureText = 5_400_000;
const mostTexts = 10_000;

async function makePdf(name: string, facts: unknown[]): Promise<Uint8Array<ArrayBuffer>> {
  return askPrintShop(async (takeRoom) => {
    const { names, textCount, ...packed } = takeOutImages(facts);
    const pictureText = [...names.keys()].reduce((sum, { length }) => sum + length, 0);
    takeRoom(pictureText / mostPictureText + textCount / mostTexts);
    const message: PdfRequest = { name, ...packed, images: await readImages(names) };
    return { message, transfer: Object.values(message.images).map((image) => image.buffer) };
  });
}
