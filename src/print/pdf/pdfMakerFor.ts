import { readImages, takeOutImages } from './packImages';
import type { PdfMaker, PdfMakers, PdfRequest } from './pdfMakers';
import { askPrintShop } from './printShop';

/** Asks for the documents of a room's table, by their names and with their facts. */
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
