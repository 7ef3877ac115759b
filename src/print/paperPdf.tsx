/*
 * Turns pages laid out by hand into a react-pdf document, one A4 page for each list of items. Each
 * list is walked twice: first for its pictures, placed as elements of the page itself, then for
 * the other marks, drawn in one SVG over them. Positions go from millimetres to points on the way,
 * while text sizes are in points already.
 */
import { Document, Line, Page, Rect, Svg, Text } from '@react-pdf/renderer';
import {
  a4PortraitSize,
  mmToPoints,
  type PaperImage,
  type PaperItem,
  type PaperPage,
  paperLineWidth,
} from './paper';
import { Picture } from './pdf/componentPdf';

interface PaperFacts {
  title: string;
  author: string;
}

/** Pages laid out by hand, printed without the layout engine. */
export function buildPaperDocument(pages: PaperPage[], { title, author }: PaperFacts) {
  return (
    <Document title={title} author={author} language="pt-BR">
      {pages.map((items, i) => (
        <Page key={i} size="A4">
          {items.map((item, at) => item.kind === 'image' && <PaperPicture key={at} image={item} />)}
          <Svg viewBox={`0 0 ${drawing.width} ${drawing.height}`} style={drawing}>
            {items.map((item, at) => (
              <PaperMark key={at} item={item} />
            ))}
          </Svg>
        </Page>
      ))}
    </Document>
  );
}

/** Below the page's drawing, which can't hold pictures. */
function PaperPicture({ image: { dataUrl, x, y, width, height } }: { image: PaperImage }) {
  return (
    <Picture
      src={dataUrl}
      style={{
        position: 'absolute',
        left: mmToPoints(x),
        top: mmToPoints(y),
        width: mmToPoints(width),
        height: mmToPoints(height),
        objectFit: 'contain',
      }}
    />
  );
}

/** In points; a hair lower than the page, or the renderer takes it for a drawing that does not fit. */
const drawing = { position: 'absolute', width: a4PortraitSize.W, height: 841 } as const;

function PaperMark({ item }: { item: PaperItem }) {
  switch (item.kind) {
    // The family names and the weights 400 and 700 must match the faces that `componentPdf`
    // registers as it loads, which importing `Picture` brings about.
    case 'text':
      return (
        <Text
          x={mmToPoints(item.x)}
          y={mmToPoints(item.y)}
          fill={item.color}
          textAnchor={item.anchor}
          style={{
            fontFamily: item.mono ? 'Velunor Mono' : 'Arial',
            fontSize: item.size,
            fontWeight: item.bold ? 700 : 400,
            fontStyle: item.italic ? 'italic' : 'normal',
          }}
        >
          {item.text}
        </Text>
      );
    // Without a stroke the outline's width is 0; with one it is the shared 0.2 mm, about 0.57
    // points.
    case 'rect':
      return (
        <Rect
          x={mmToPoints(item.x)}
          y={mmToPoints(item.y)}
          width={mmToPoints(item.width)}
          height={mmToPoints(item.height)}
          fill={item.fill ?? 'none'}
          stroke={item.stroke}
          strokeWidth={item.stroke ? mmToPoints(paperLineWidth) : 0}
        />
      );
    case 'line':
      return (
        <Line
          x1={mmToPoints(item.x1)}
          x2={mmToPoints(item.x2)}
          y1={mmToPoints(item.y)}
          y2={mmToPoints(item.y)}
          stroke={item.color}
          strokeWidth={mmToPoints(item.width ?? paperLineWidth)}
        />
      );
    // `buildPaperDocument` has already placed the picture beneath the drawing, so a picture lies
    // under the page's other marks even where it comes later in the list.
    case 'image':
      return null;
  }
}
