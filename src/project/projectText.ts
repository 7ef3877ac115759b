import { isRecord } from '../core/checks';
import type { ParsedData, SurveyPoint } from '../core/records';
import { repairPropertyInfo, repairTimes } from './repairProject';
import type { CompanyImages, CompanyRecord, ProjectSnapshot, SavedProject } from './savedProject';

/**
 * How a project stands in the store: three lines, each without a line break of its own. The first marks the
 * text and tells its length; the second holds what lists and the sync look at; the third holds the survey,
 * which is by far the longest and is read only when somebody asks for it.
 */
const mark = 'velunor-project:1:';

const surveyFields = [
  'parsedData',
  'orderedVertices',
  'selectedIds',
  'confrontantes',
  'temporalSurveys',
] as const;
type SurveyField = (typeof surveyFields)[number];
type Survey = Pick<ProjectSnapshot, SurveyField>;

/** Everything of a stored project but its survey. */
export interface ProjectHead extends Omit<SavedProject, 'snapshot'> {
  snapshot: Omit<ProjectSnapshot, SurveyField | 'companyInfo'> & { companyInfo: CompanyRecord };
  images: CompanyImages;
  surveyFields: SurveyField[];
}

export function writeProjectText(
  project: SavedProject,
  companyInfo: CompanyRecord,
  images: CompanyImages,
): string {
  const { parsedData, orderedVertices, selectedIds, confrontantes, temporalSurveys, ...rest } =
    project.snapshot;
  const survey = {
    parsedData: { ...parsedData, points: packPoints(parsedData.points) },
    orderedVertices: packVertices(orderedVertices, parsedData.points),
    selectedIds,
    confrontantes,
    temporalSurveys,
  };
  const head: ProjectHead = {
    ...project,
    snapshot: { ...rest, companyInfo },
    images,
    surveyFields: surveyFields.filter((field) => survey[field] !== undefined),
  };
  return joinProjectText(head, JSON.stringify(survey));
}

function joinProjectText(head: ProjectHead, survey: string): string {
  const content = `${JSON.stringify(head)}\n${survey}`;
  return `${mark}${content.length}\n${content}`;
}

/**
 * The project; its survey is parsed, and its images are read, when somebody first asks for them. A text that was cut
 * short is none; a survey damaged in any other way throws only then, at whoever reads it first.
 */
export function readProjectText(
  text: string | null,
  restoreCompany: (record: CompanyRecord, images: CompanyImages) => CompanyRecord,
): SavedProject | undefined {
  const stored = readProjectHead(text);
  if (!stored || text === null) return undefined;
  const { images, surveyFields: fields, ...head } = stored;
  const { companyInfo, ...kept } = head.snapshot;
  const snapshot = { ...kept, propertyInfo: repairPropertyInfo(kept.propertyInfo) };
  let survey: Survey | undefined;
  for (const field of fields) {
    addLazyField(snapshot, field, () => (survey ??= readSurvey(surveyText(text)))[field]);
  }
  addLazyField(snapshot, 'companyInfo', () => restoreCompany(companyInfo, images));
  return { ...head, snapshot: snapshot as ProjectSnapshot };
}

/** A field that looks like any other, but is made at its first reading. */
function addLazyField(record: object, name: string, make: () => unknown): void {
  const settle = (value: unknown) => {
    Object.defineProperty(record, name, { value, enumerable: true, configurable: true, writable: true });
    return value;
  };
  Object.defineProperty(record, name, {
    enumerable: true,
    configurable: true,
    get: () => settle(make()),
    set: settle,
  });
}

function readSurvey(text: string): Survey {
  const { parsedData, orderedVertices, ...rest } = JSON.parse(text);
  const points = unpackPoints(parsedData.points);
  return {
    ...rest,
    parsedData: { ...parsedData, points } satisfies ParsedData,
    orderedVertices: unpackVertices(orderedVertices, points),
  };
}

export function readProjectHead(text: string | null): ProjectHead | undefined {
  if (text === null || !isProjectText(text)) return undefined;
  try {
    const head: ProjectHead = JSON.parse(headText(text));
    return { ...head, ...repairTimes(head) };
  } catch {
    return undefined;
  }
}

/** The stored text with another head; the survey's text is taken over as it is. */
export function replaceProjectHead(text: string, head: ProjectHead): string {
  return joinProjectText(head, surveyText(text));
}

/** True for a whole text of this form; nothing is parsed. */
export function isProjectText(text: string): boolean {
  const end = text.indexOf('\n');
  return text.startsWith(mark) && Number(text.slice(mark.length, end)) === text.length - end - 1;
}

/** The part of a stored text that can name images; the whole of it when it isn't a project's. */
export function headText(text: string): string {
  if (!isProjectText(text)) return text;
  const start = text.indexOf('\n') + 1;
  return text.slice(start, text.indexOf('\n', start));
}

function surveyText(text: string): string {
  return text.slice(text.lastIndexOf('\n') + 1);
}

/**
 * Points as one list of values a field, or one value when all points share it: less than half the text, and so
 * less than half the writing, of one record each. Fields that a point lacks stand as null.
 */
interface PackedPoints {
  count: number;
  fields: Record<string, unknown[] | { all: unknown }>;
}

/** A perimeter mostly repeats points of the survey: those are written as their place in the list. */
interface PackedVertices {
  places: (number | SurveyPoint)[];
}

export function packPoints(points: SurveyPoint[]): PackedPoints | SurveyPoint[] {
  if (!points.every(isRecord)) return points;
  const names = new Set<keyof SurveyPoint>();
  // Neighbours in the list mostly have the same fields: those of the next ones need not be added again.
  let lastShape = '';
  for (const point of points) {
    const own = Object.keys(point) as (keyof SurveyPoint)[];
    const shape = own.join();
    if (shape !== lastShape) for (const name of own) names.add(name);
    lastShape = shape;
  }
  const fields: PackedPoints['fields'] = {};
  for (const name of names) {
    const values: unknown[] = points.map((point) => point[name]);
    if (values.includes(null)) return points;
    fields[name] = values.every((value) => value === values[0]) ? { all: values[0] } : values;
  }
  return { count: points.length, fields };
}

export function unpackPoints(packed: PackedPoints | SurveyPoint[]): SurveyPoint[] {
  if (Array.isArray(packed)) return packed;
  const points = Array.from({ length: packed.count }, (): Record<string, unknown> => ({}));
  for (const [name, values] of Object.entries(packed.fields)) {
    points.forEach((point, index) => {
      const value = Array.isArray(values) ? values[index] : values.all;
      if (value !== null && value !== undefined) point[name] = value;
    });
  }
  return points as unknown as SurveyPoint[];
}

export function packVertices(vertices: SurveyPoint[], points: SurveyPoint[]): PackedVertices | SurveyPoint[] {
  if (!vertices.every(isRecord) || !points.every(isRecord)) return vertices;
  const places = new Map(points.map(({ id }, place) => [id, place]));
  return {
    places: vertices.map((vertex) => {
      const place = places.get(vertex.id) ?? -1;
      const point = points[place];
      return point && sameFields(point, vertex) ? place : vertex;
    }),
  };
}

export function unpackVertices(packed: PackedVertices | SurveyPoint[], points: SurveyPoint[]): SurveyPoint[] {
  if (Array.isArray(packed)) return packed;
  // Both lists were written together, as one text.
  return packed.places.map((place) => (typeof place === 'number' ? points[place]! : place));
}

function sameFields(one: SurveyPoint, other: SurveyPoint): boolean {
  if (one === other) return true;
  let fieldsLeft = 0;
  for (const name in one) {
    if (one[name as keyof SurveyPoint] !== other[name as keyof SurveyPoint]) return false;
    fieldsLeft += 1;
  }
  for (const _ in other) fieldsLeft -= 1;
  return fieldsLeft === 0;
}
