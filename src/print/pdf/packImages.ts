/** The pictures of a document, by the names that stand for them in its facts. */
export type PackedImages = Record<string, Uint8Array<ArrayBuffer>>;

export interface PackedFacts<Facts> {
  facts: Facts;
  images: PackedImages;
}

/** An address that holds no picture. */
const emptyDataUrl = 'data:,';

/** A picture's data URL: a whole text, or an address within a drawing's markup. */
const pictureAddress = /(^|href=")(data:image\/(?:png|jpe?g)[^"]*)/gi;

/**
 * Takes the pictures out of plain facts: a short name that still reads as a picture's address stands in the place of
 * each. `textCount` tells how much there is to print.
 */
export function takeOutImages<Facts>(facts: Facts) {
  const names = new Map<string, string>();
  let textCount = 0;
  const packed = changeTexts(facts, (text) => {
    textCount += 1;
    return changeAddresses(text, (address) => {
      const name = names.get(address) ?? `data:image/png;name=${names.size}`;
      names.set(address, name);
      return name;
    });
  });
  return { facts: packed, names, textCount };
}

/** The pictures of these addresses as bytes, which a worker can be handed without a copy. */
export async function readImages(names: ReadonlyMap<string, string>): Promise<PackedImages> {
  const images: PackedImages = {};
  for (const [dataUrl, name] of names) images[name] = await readDataUrl(dataUrl);
  return images;
}

/** The same facts without the pictures of these names. */
export function leaveOutImages<Facts>(facts: Facts, names: ReadonlySet<string>): Facts {
  return changeTexts(facts, (text) =>
    changeAddresses(text, (name) => (names.has(name) ? emptyDataUrl : name)),
  );
}

function changeAddresses(text: string, change: (address: string) => string): string {
  // Most texts are short, and none of them a picture.
  if (!text.includes('data:image/')) return text;
  return text.replace(pictureAddress, (_, before: string, address: string) => before + change(address));
}

/** A copy of plain facts with every text changed. */
export function changeTexts<Facts>(facts: Facts, change: (text: string) => string): Facts {
  const copy = (value: unknown): unknown => {
    if (typeof value === 'string') return change(value);
    if (Array.isArray(value)) return value.map(copy);
    if (value instanceof Map) return new Map([...value].map(([key, entry]) => [key, copy(entry)]));
    if (!value || typeof value !== 'object' || ArrayBuffer.isView(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, copy(entry)]));
  };
  return copy(facts) as Facts;
}

type Base64Reader = { fromBase64?: (text: string) => Uint8Array<ArrayBuffer> };
const { fromBase64 } = Uint8Array as Base64Reader;

/** No bytes when the address is none. */
async function readDataUrl(dataUrl: string): Promise<Uint8Array<ArrayBuffer>> {
  try {
    const [, content] = /^data:[^,]*;base64,(.*)$/s.exec(dataUrl) ?? [];
    if (content !== undefined && fromBase64) return fromBase64.call(Uint8Array, content);
    return new Uint8Array(await (await fetch(dataUrl)).arrayBuffer());
  } catch {
    return new Uint8Array();
  }
}
