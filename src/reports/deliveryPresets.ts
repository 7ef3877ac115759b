/*
 * Defines which files each kind of recipient gets and sorts them by what a project can supply. The
 * table of labels is the root: its keys form the type of the file ids, and listFiles turns ids
 * into entries with label and condition. The presets are built from these once, when the module
 * loads. splitPresetFiles later compares an entry's condition with the data at hand; it makes no
 * files itself.
 */
import type { IconName } from '../ui/icons';

/**
 * A new key here widens PresetFileId by itself, but enters no preset: even the list of "completo"
 * is written out by hand.
 */
const fileLabels = {
  'planta-pdf': 'Planta Topográfica (PDF)',
  'memorial-pdf': 'Memorial Descritivo (PDF)',
  'planta-html': 'Planta Topográfica (HTML)',
  'memorial-html': 'Memorial Descritivo (HTML)',
  'memorial-txt': 'Memorial Descritivo (TXT)',
  'perimetro-csv': 'Coordenadas do Perímetro (CSV)',
  'pontos-csv': 'Todos os Pontos (CSV)',
  kml: 'Polígono (KML)',
  'diagnostico-html': 'Diagnóstico Técnico (HTML)',
  'gnss-html': 'Relatório GNSS (HTML)',
  'fotos-pdf': 'Relatório Fotográfico (PDF)',
  'sigef-ods': 'Planilha SIGEF (.ODS)',
} as const;

export type PresetFileId = keyof typeof fileLabels;
/**
 * A new condition also needs its entry in the holds object of splitPresetFiles, which is looked up
 * by these names.
 */
export type PresetFileCondition = 'has-photos' | 'has-gnss' | 'has-sigef';

/**
 * listFiles sets optional and condition together or leaves both out, while splitPresetFiles looks
 * at condition alone. An entry with only optional set would count as included.
 */
export interface PresetFile {
  id: PresetFileId;
  label: string;
  optional?: true;
  condition?: PresetFileCondition;
}

export type DeliveryPresetId = 'cliente' | 'cartorio' | 'pericia' | 'rural-sigef' | 'completo';

/** What one kind of recipient gets. */
export interface DeliveryPreset {
  id: DeliveryPresetId;
  icon: IconName;
  label: string;
  description: string;
  files: PresetFile[];
}

/** The files that a project may lack what they are made of. */
const conditions: Partial<Record<PresetFileId, PresetFileCondition>> = {
  'gnss-html': 'has-gnss',
  'fotos-pdf': 'has-photos',
  'sigef-ods': 'has-sigef',
};

function listFiles(...ids: PresetFileId[]): PresetFile[] {
  return ids.map((id) => {
    const condition = conditions[id];
    // Spreading undefined adds nothing, so "planta-pdf" gets just id and label, while "gnss-html"
    // also gets optional: true and condition: "has-gnss".
    return { id, label: fileLabels[id], ...(condition && { optional: true, condition }) };
  });
}

/**
 * Must stand below fileLabels and conditions, since listFiles reads both while this array is being
 * built. The order of the ids is the order of the files in the preset, and splitPresetFiles keeps
 * it.
 */
export const deliveryPackagePresets: readonly DeliveryPreset[] = [
  {
    id: 'cliente',
    icon: 'folder-doc',
    label: 'Para o Cliente',
    description: 'Documentação básica para apresentação e conferência',
    files: listFiles('planta-pdf', 'memorial-pdf'),
  },
  {
    id: 'cartorio',
    icon: 'landmark',
    label: 'Para o Cartório',
    description: 'Documentação para registro e averbação em cartório',
    files: listFiles('planta-pdf', 'memorial-pdf', 'perimetro-csv', 'kml', 'diagnostico-html'),
  },
  {
    id: 'pericia',
    icon: 'shield-search',
    label: 'Perícia / Judicial',
    description: 'Conjunto completo para processos periciais e judiciais',
    files: listFiles(
      'planta-pdf',
      'memorial-pdf',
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
      'perimetro-csv',
      'kml',
      'diagnostico-html',
      'gnss-html',
      'sigef-ods',
    ),
  },
  {
    id: 'completo',
    icon: 'box-all',
    label: 'Pacote Completo',
    description: 'Todos os arquivos disponíveis em um único ZIP',
    files: listFiles(
      'planta-pdf',
      'memorial-pdf',
      'planta-html',
      'memorial-html',
      'memorial-txt',
      'perimetro-csv',
      'pontos-csv',
      'kml',
      'diagnostico-html',
      'gnss-html',
      'fotos-pdf',
      'sigef-ods',
    ),
  },
];

/** Which of the preset's files the project at hand has, and which optional ones it lacks. */
export function splitPresetFiles(
  preset: DeliveryPreset,
  hasPhotos: boolean,
  hasGnss: boolean,
  hasSigef = false,
): { included: PresetFile[]; absent: PresetFile[] } {
  const holds = { 'has-photos': hasPhotos, 'has-gnss': hasGnss, 'has-sigef': hasSigef };
  // A file without a condition is always included. For "rural-sigef" with GNSS data and hasSigef
  // left out, six files are included and "sigef-ods" is absent. Both lists use this same test, so
  // a file lands in exactly one of them.
  const isIncluded = ({ condition }: PresetFile) => !condition || holds[condition];
  return {
    included: preset.files.filter(isIncluded),
    absent: preset.files.filter((file) => !isIncluded(file)),
  };
}
