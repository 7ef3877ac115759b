/** The elements of KML files, with the liberties that other programs take. */

/** A position as the file writes it: its texts need not be numbers. */
export interface KmlPosition {
  lon?: string;
  lat?: string;
  h?: string;
}

/** Elements are matched by local name: files differ in prefix and in namespace version. */
export const elementsNamed = (root: Document | Element, name: string) => [
  ...root.getElementsByTagNameNS('*', name),
];

export const childText = (element: Element, name: string) =>
  [...element.children].find((child) => child.localName === name)?.textContent?.trim();

const splitTuples = (text: string) =>
  text
    .split(/\s+/)
    .filter(Boolean)
    .map((tuple) => tuple.split(','));

/** The document; none when the text is no XML, even with the liberties that other map programs put up with. */
export function parseKml(text: string): Document | undefined {
  const markup = text.trimStart();
  for (const attempt of [() => markup, () => mendMarkup(markup)]) {
    const document = new DOMParser().parseFromString(attempt(), 'application/xml');
    if (elementsNamed(document, 'parsererror').length === 0) return document;
  }
  return undefined;
}

/** Escapes a bare "&" ("Silva & Filhos") and declares the prefixes that phone apps use undeclared. */
function mendMarkup(markup: string): string {
  const escaped = markup.replace(
    /<!\[CDATA\[[\s\S]*?\]\]>|&(?!(?:amp|lt|gt|quot|apos|#\d+|#x[\da-f]+);)/gi,
    (part) => (part === '&' ? '&amp;' : part),
  );
  const used = escaped.matchAll(/[<\s]([a-z][\w-]*):[a-z][\w-]*(?=[\s=>/])/gi);
  const undeclared = [...new Set(Array.from(used, ([, prefix]) => prefix!))].filter(
    (prefix) => !/^xml/i.test(prefix) && !escaped.includes(`xmlns:${prefix}=`),
  );
  const declarations = undeclared.map((prefix) => ` xmlns:${prefix}="urn:${prefix}"`).join('');
  return escaped.replace(/<kml(?=[\s>])/i, `$&${declarations}`);
}

export function readKmlCoordinateTuples(text: string | null | undefined): KmlPosition[] {
  const tuples = splitTuples(text ?? '');
  const isWhole = tuples.every(([lon, lat]) => lon && lat);
  // Some programs write a blank after each comma.
  const joined = isWhole ? tuples : splitTuples((text ?? '').replace(/\s*,\s*/g, ','));
  return joined.filter((parts) => parts.length >= 2).map(([lon, lat, h]) => ({ lon, lat, h }));
}

/** The positions in a shape's `coordinates`. A height above the ground says nothing of the ground's own: it is left out. */
export function readKmlPositions(coordinates: Element): KmlPosition[] {
  const positions = readKmlCoordinateTuples(coordinates.textContent);
  const shape = coordinates.closest('Polygon, LineString, Point');
  const isAboveGround = shape && childText(shape, 'altitudeMode') === 'relativeToGround';
  return isAboveGround ? positions.map(({ lon, lat }) => ({ lon, lat })) : positions;
}

/** What the author wrote about a placemark, by name. */
export function readKmlData(placemark: Element): Record<string, string> {
  const values = [
    ...elementsNamed(placemark, 'Data').map((element) => [element, childText(element, 'value')] as const),
    ...elementsNamed(placemark, 'SimpleData').map(
      (element) => [element, element.textContent?.trim()] as const,
    ),
  ];
  return Object.fromEntries(
    values.flatMap(([element, value]) => {
      const name = element.getAttribute('name')?.trim();
      return name && value ? [[name, value]] : [];
    }),
  );
}
