/*
 * Declares which documents each kind of recipient gets, and sorts them by what a project can
 * supply. Presets are built once, when the module loads, by listFiles, which joins each id with
 * its label and, where there is one, the condition it depends on. Later splitPresetFiles compares
 * those conditions with the flags of one project, and countFiles turns the resulting list into a
 * number of ZIP files. The presets themselves stay unchanged through this.
 */
import type { IconName } from '../../ui/drawing/icons';

const fileLabels = {
  'planta-pdf': 'Planta Topográfica (PDF)',
  'memorial-pdf': 'Memorial Descritivo (PDF)',
  'planta-sigef-pdf': 'Planta SIGEF (PDF)',
  'gnss-pdf': 'Relatório de Qualidade GNSS/RTK (PDF)',
  'laudo-pdf': 'Laudo Técnico (PDF)',
  'anuencia-pdf': 'Anuência de Confrontantes (PDF)',
  'requerimento-pdf': 'Requerimento / Ofício (PDF)',
  'fotos-pdf': 'Relatório Fotográfico (PDF)',
  'fotos-premium-pdf': 'Relatório Fotográfico Premium (PDF)',
  'planta-html': 'Planta Topográfica (HTML)',
  'memorial-html': 'Memorial Descritivo (HTML)',
  'memorial-txt': 'Memorial Descritivo (TXT)',
  'perimetro-csv': 'Coordenadas do Perímetro (CSV)',
  'pontos-csv': 'Todos os Pontos (CSV)',
  kml: 'Polígono (KML)',
  'diagnostico-html': 'Diagnóstico Técnico (HTML)',
  'gnss-html': 'Relatório GNSS (HTML)',
  'sigef-ods': 'Planilha SIGEF (.ODS)',
  'memorial-sigef': 'Memorial SIGEF/INCRA',
} as const;

/**
 * Derived from the label table, so a new label is a new id. Except for the two SIGEF documents,
 * projectFiles must then also have an entry for it, or the code does not compile.
 */
export type PackageFileId = keyof typeof fileLabels;
/**
 * The SIGEF sheet and memorial have separate conditions because separate checks decide whether
 * each is ready: a project may satisfy one and not the other.
 */
export type PresetFileCondition = 'has-photos' | 'has-gnss' | 'has-sigef' | 'has-sigef-memorial';

export interface PresetFile {
  id: PackageFileId;
  label: string;
  optional?: true;
  condition?: PresetFileCondition;
}

/** A file that some projects lack. */
interface ConditionalFile extends PresetFile {
  condition: PresetFileCondition;
}

export const labelOf = (id: PackageFileId): string => fileLabels[id];

export type DeliveryPresetId = 'cliente' | 'cartorio' | 'pericia' | 'rural-sigef' | 'completo';

/** What one kind of recipient gets. */
export interface DeliveryPreset {
  id: DeliveryPresetId;
  icon: IconName;
  label: string;
  description: string;
  files: PresetFile[];
}

/** What some files are made of, and a project may not have. */
const conditions: Partial<Record<PackageFileId, PresetFileCondition>> = {
  'gnss-pdf': 'has-gnss',
  'gnss-html': 'has-gnss',
  'fotos-pdf': 'has-photos',
  'sigef-ods': 'has-sigef',
  'memorial-sigef': 'has-sigef-memorial',
};

/**
 * Keeps the order of its arguments, which is also the order of the split lists and of the project
 * files in the ZIP.
 */
function listFiles(...ids: PackageFileId[]): PresetFile[] {
  return ids.map((id) => {
    const condition = conditions[id];
    // Spreading undefined adds no keys, so 'kml' becomes just id and label, while 'fotos-pdf' also
    // gets optional and 'has-photos'.
    return { id, label: fileLabels[id], ...(condition && { optional: true, condition }) };
  });
}

/**
 * Held in a constant because lotPackage copies it, id included, and filters its files: a change
 * here reaches the lots too, except for the two documents removed there.
 */
const forRegistry: DeliveryPreset = {
  id: 'cartorio',
  icon: 'landmark',
  label: 'Para o Cartório',
  description: 'Documentação para registro e averbação em cartório',
  files: listFiles('planta-pdf', 'memorial-pdf', 'anuencia-pdf', 'requerimento-pdf', 'perimetro-csv', 'kml'),
};

export const completePackage: DeliveryPreset = {
  id: 'completo',
  icon: 'box-all',
  label: 'Pacote Completo',
  description: 'Planta, memorial, peças, relatórios e planilhas em um único ZIP',
  files: listFiles(
    'planta-pdf',
    'memorial-pdf',
    'planta-sigef-pdf',
    'gnss-pdf',
    'laudo-pdf',
    'anuencia-pdf',
    'requerimento-pdf',
    'fotos-pdf',
    'planta-html',
    'memorial-html',
    'memorial-txt',
    'perimetro-csv',
    'pontos-csv',
    'kml',
    'diagnostico-html',
    'sigef-ods',
    'memorial-sigef',
  ),
};

export const deliveryPackagePresets: readonly DeliveryPreset[] = [
  {
    id: 'cliente',
    icon: 'folder-doc',
    label: 'Para o Cliente',
    description: 'Documentação básica para apresentação e conferência',
    files: listFiles('planta-pdf', 'memorial-pdf'),
  },
  forRegistry,
  {
    id: 'pericia',
    icon: 'shield-search',
    label: 'Perícia / Judicial',
    description: 'Conjunto completo para processos periciais e judiciais',
    files: listFiles(
      'planta-pdf',
      'memorial-pdf',
      'laudo-pdf',
      'diagnostico-html',
      'perimetro-csv',
      'kml',
      'gnss-html',
      'fotos-pdf',
    ),
  },
  {
    id: 'rural-sigef',
    icon: 'map-grid',
    label: 'Rural / SIGEF',
    description: 'Para certificação rural e envio ao sistema SIGEF/INCRA',
    files: listFiles(
      'planta-pdf',
      'memorial-pdf',
      'planta-sigef-pdf',
      'perimetro-csv',
      'kml',
      'diagnostico-html',
      'gnss-html',
      'sigef-ods',
      'memorial-sigef',
    ),
  },
  completePackage,
];

/** What each lot of a divided tract gets: its neighbours and the registry are asked once, for the whole. */
export const lotPackage: DeliveryPreset = {
  ...forRegistry,
  files: forRegistry.files.filter(({ id }) => id !== 'anuencia-pdf' && id !== 'requerimento-pdf'),
};

/** How many files the ZIP brings: the SIGEF memorial comes as PDF, HTML and TXT. */
export function countFiles(files: readonly PresetFile[]): number {
  // For the complete preset with all data: 16 single files plus 3 for the memorial make 19.
  return files.reduce((sum, { id }) => sum + (id === 'memorial-sigef' ? 3 : 1), 0);
}

export type AvailableData = Record<PresetFileCondition, boolean>;

/** Which of the preset's files the project at hand has, and which optional ones it lacks. */
export function splitPresetFiles(
  preset: DeliveryPreset,
  available: AvailableData,
): { included: PresetFile[]; absent: ConditionalFile[] } {
  // A file without a condition is never absent. The type predicate lets the filter below return
  // files whose condition is known to be set.
  const isAbsent = (file: PresetFile): file is ConditionalFile =>
    file.condition !== undefined && !available[file.condition];
  // Both filters use the same test, so each file lands in exactly one list. An absent SIGEF
  // document still leaves a text of pending items in the ZIP, since buildDeliveryPackage looks for
  // those two in the preset's own files.
  return {
    included: preset.files.filter((file) => !isAbsent(file)),
    absent: preset.files.filter(isAbsent),
  };
}
