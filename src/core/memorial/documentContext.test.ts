/*
 * Runs small three-point surveys through the model, the document context and the readiness check,
 * and compares what documents would see. One helper builds the contexts from a fixed set of
 * defaults, so a test names only what it changes. The first group covers positions in degrees and
 * the neighbour data of a side, the second which fields count as filled, and the last the
 * catalogue of model files and its links to the field requirements.
 */
import { describe, expect, it } from 'vitest';
import {
  buildTechnicalLibraryUrl,
  findTechnicalLibraryEntry,
  technicalLibraryCatalog,
} from '../files/technicalLibrary';
import {
  emptyCompanyInfo,
  emptySigefData,
  type ParsedData,
  type PropertyInfo,
  type SurveyPoint,
} from '../records';
import { latLonToUtm } from '../systems/utmCoordinates';
import { buildDocumentContext } from './documentContext';
import { getDocumentFieldRequirements } from './documentFields';
import { analyzeDocumentReadiness } from './documentReadiness';
import { buildMemorialModel } from './memorialModel';
import { emptyPropertyInfo } from './propertyInfo';

/**
 * The corners of a right-angled triangle with legs of 0.001°, about 107 m by 111 m, which gives
 * the area of some 5,900 m² expected further down. Longitude -45 is the central meridian of zone
 * 23.
 */
const places = [
  { lat: -15, lon: -45.001 },
  { lat: -15, lon: -45 },
  { lat: -15.001, lon: -45 },
];

/**
 * Projects the places to UTM, so that a test can compare the degrees computed from them with the
 * originals. The solutions differ on purpose: one "Float", one "Fixo" and one empty.
 */
const points = places.map(({ lat, lon }, i): SurveyPoint => {
  const { e, n } = latLonToUtm(lat, lon, '23S');
  const solution = ['Float', 'Fixo', ''][i]!;
  return { id: `p${i}`, name: `M${i}`, e, n, h: 500, solution, pdop: 1, hrms: 0.01, vrms: 0.02 };
});

/**
 * The same vertices go into the polygon and the parsed data, as both describe one survey. The time
 * of generation is fixed, so that the ISO text can be compared exactly; month 0 is January.
 */
function contextOf(changes: {
  coordinateSystem?: string;
  boundaries?: ParsedData['boundaries'];
  confrontantes?: string[];
  info?: Partial<PropertyInfo>;
  vertices?: SurveyPoint[];
}) {
  const vertices = changes.vertices ?? points;
  return buildDocumentContext({
    polygon: buildMemorialModel(vertices, changes.confrontantes ?? []),
    info: { ...emptyPropertyInfo, ...changes.info },
    parsedData: {
      info: {
        name: '',
        coordinateSystem: changes.coordinateSystem ?? 'SIRGAS 2000 / UTM 23S',
        distanceUnit: 'm',
      },
      points: vertices,
      format: 'LS7',
      boundaries: changes.boundaries,
    },
    companyInfo: emptyCompanyInfo,
    generatedAt: new Date(Date.UTC(2027, 0, 1, 12)),
  });
}

describe('buildDocumentContext', () => {
  it('places the vertices of a survey whose zone stands without the word "zone"', () => {
    const context = contextOf({});
    // Eight decimals of a degree allow an error of roughly half a millimetre on the ground.
    context.vertices.forEach((vertex, i) => {
      expect(vertex.lat).toBeCloseTo(places[i]!.lat, 8);
      expect(vertex.lon).toBeCloseTo(places[i]!.lon, 8);
    });
    // The label is the position in the ring, since official names weren't asked for, while the
    // name stays the survey's.
    expect(context.vertices[1]).toMatchObject({ label: 'P2', name: 'M1', solution: 'Fixo' });
    expect(context.generatedAt).toBe('2027-01-01T12:00:00.000Z');
    // Outside UTM the keys must be absent, not merely undefined.
    expect(contextOf({ coordinateSystem: 'Geográficas' }).vertices[0]).not.toHaveProperty('lat');
  });

  // A side is the same in both directions, and of two entries the later one holds.
  const side = { fromPointId: 'p1', toPointId: 'p0', boundaryType: 'LN1' };
  // What the file knows of the neighbour. It may reach the document only while the typed name
  // still means the same person.
  const registration = { neighborCns: '06.386-4', neighborMatricula: '77' };
  const gone = { neighborCns: undefined, neighborMatricula: undefined };
  it.each([
    ['as the file names him', 'João & Filhos', ' João & Filhos ', registration],
    ['written otherwise', 'João & Filhos', 'JOAO &  FILHOS', registration],
    ['with his kind of company written otherwise', 'Agro Sul S.A.', 'Agro Sul S/A', registration],
    ['with another number', 'Lote 1.2', 'Lote 12', gone],
    ['named where the file has no name', undefined, 'Ana Lima', registration],
    ['unnamed, as in the file', ' ', '', registration],
    ['another one', 'João & Filhos', 'Ana Lima', gone],
    ['cleared', 'João & Filhos', ' ', gone],
  ])('a neighbour %s keeps only a registration that is his', (_, inFile, typed, expected) => {
    // The older entry carries number "1", so a lookup that let the first entry win would show up
    // in the result.
    const boundaries = [
      { ...side, confrontante: 'Antigo', neighborMatricula: '1' },
      { ...side, ...registration, confrontante: inFile },
    ];
    // Only the first side gets a typed name; the ring runs p0 to p1 there, against the direction
    // of the entries.
    const [first, second] = contextOf({ confrontantes: [typed], boundaries }).segments;
    // The type of boundary belongs to the side and survives a change of neighbour, unlike the
    // registration.
    expect(first).toMatchObject({ confrontante: typed.trim(), boundaryType: 'LN1', ...expected });
    expect(second).toMatchObject({ confrontante: '', boundaryType: undefined, ...gone });
  });
});

describe('analyzeDocumentReadiness', () => {
  const documentId = 'planilha-sigef-ods';
  // Fills all that the spreadsheet takes from the project, so that only the user's own fields can
  // be open.
  const context = contextOf({
    confrontantes: ['Estrada'],
    info: { matricula: '1', proprietario: 'Ana', cpfCnpj: '2' },
  });
  const keys = (fields: { key: string }[]) => fields.map((field) => field.key);

  it('waits for what only the user knows', () => {
    // A CNS of blanks counts as not typed.
    const waiting = analyzeDocumentReadiness({
      documentId,
      context,
      provided: { ...emptySigefData, cns: '  ' },
    });
    expect(waiting.pronto).toBe(false);
    // The positioning method isn't among them: an inferred value still awaits confirmation but
    // doesn't hold the document back.
    expect(keys(waiting.faltando)).toEqual(['cns', 'tipoLimite']);
    expect(keys(waiting.usuarioPrecisaCompletar)).toEqual(['cns', 'tipoLimite']);
    // One of its vertices is "Float".
    expect(waiting.inferiveis).toMatchObject([{ key: 'metodoPosicionamento', value: 'GNSS' }]);
    const answers = { ...emptySigefData, cns: '12.345-6', tipoLimite: 'LA1' };
    expect(analyzeDocumentReadiness({ documentId, context, provided: answers }).pronto).toBe(true);
  });

  it('names the project data that are missing', () => {
    // The keys come in the order of the requirement list. One named side of three is enough for
    // the neighbours to count as filled.
    const unnamed = analyzeDocumentReadiness({ documentId: 'memorial-geral', context });
    expect(keys(unnamed.faltando)).toEqual(['nomeImovel', 'rt', 'art', 'municipio', 'uf']);
    const values = Object.fromEntries(unnamed.fields.map((field) => [field.key, field.value]));
    expect(values).toMatchObject({ vertices: '3 vértices', confrontantes: '1/3 confrontações' });
    expect(values.area).toMatch(/^59\d\d\.\d\d m²$/);
  });

  it('falls back to the declared area when the ring encloses none', () => {
    // Two points enclose no area, so the typed text steps in, trimmed but otherwise unchanged.
    const flat = contextOf({ vertices: points.slice(0, 2), info: { areaDeclared: ' 10 ha ' } });
    const areaOf = (of: typeof flat) =>
      analyzeDocumentReadiness({ documentId: 'quadro-coordenadas', context: of }).fields.find(
        (field) => field.key === 'area',
      );
    expect(areaOf(flat)).toMatchObject({ status: 'auto', value: '10 ha' });
    expect(areaOf(contextOf({ vertices: points.slice(0, 2) }))).toMatchObject({ status: 'missing' });
  });

  it('sees no GNSS measurement in typed coordinates', () => {
    // Coordinates entered by hand carry the solution "Manual" and zero precision figures.
    // Replacing just the third point must leave two measured ones.
    const typed = points.map((point) => ({ ...point, solution: 'Manual', pdop: 0, hrms: 0, vrms: 0 }));
    const measurementOf = (of: typeof points) =>
      analyzeDocumentReadiness({
        documentId: 'relatorio-gnss',
        context: contextOf({ vertices: of }),
      }).fields.find(({ key }) => key === 'gnss')?.value;
    expect(measurementOf([...points.slice(0, 2), ...typed.slice(2)])).toBe('2 vértices com solução GNSS');
    expect(measurementOf(typed)).toBeUndefined();
  });

  // Without a context, project fields count as fillable, so only required user fields are missing.
  // The neighbour's registration number is optional and stays out; an unknown document has no
  // fields and is therefore ready.
  it('answers before a project exists', () => {
    expect(analyzeDocumentReadiness({ documentId: 'memorial-geral' }).pronto).toBe(true);
    expect(keys(analyzeDocumentReadiness({ documentId: 'carta-anuencia' }).faltando)).toEqual([
      'confrontante',
    ]);
    expect(analyzeDocumentReadiness({ documentId: 'outro' })).toMatchObject({ pronto: true, fields: [] });
  });
});

describe('technical library', () => {
  it('finds the SIGEF spreadsheet and escapes blanks in addresses', () => {
    expect(buildTechnicalLibraryUrl(findTechnicalLibraryEntry('sigef-ods-base')!)).toBe(
      '/document-models/technical-library/SIGEF_PLANILHA_MODELO.ODS',
    );
    expect(buildTechnicalLibraryUrl(findTechnicalLibraryEntry('relatorio-gnss-txt')!)).toBe(
      '/document-models/technical-library/EXEMPLOS/51-Memorial%20Sigef/51NORVIQUE-GNSS.TXT',
    );
    expect(findTechnicalLibraryEntry('outro')).toBeUndefined();
  });

  it('serves only documents that have requirements', () => {
    // Entries without a document id drop out here, as they are files to download and nothing more
    // needs to be known of them.
    const served = technicalLibraryCatalog.flatMap((entry) => entry.documentId ?? []);
    for (const documentId of served) expect(getDocumentFieldRequirements(documentId)).not.toEqual([]);
    // Repeated ids collapse in the set, so this number has to change along with the catalogue.
    expect(new Set(technicalLibraryCatalog.map((entry) => entry.id)).size).toBe(25);
  });
});
