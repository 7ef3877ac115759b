import type { VertexSource } from '../records';

const sources: Record<VertexSource, true> = {
  measured: true,
  file: true,
  typed: true,
  walked: true,
  traced: true,
  registry: true,
  divided: true,
  computed: true,
  sketched: true,
};

/** Apart from the words for the sources: the first screen checks projects without them. */
export const isVertexSource = (value: unknown): value is VertexSource =>
  typeof value === 'string' && Object.hasOwn(sources, value);
