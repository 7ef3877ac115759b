import type { SoilSample } from '../sources/soil';

interface SoilFractions {
  clay: number;
  sand: number;
  silt: number;
}

/** In the order in which charts and legends show them. */
export const soilFractionNames: readonly (readonly [fraction: keyof SoilFractions, name: string])[] = [
  ['clay', 'Argila'],
  ['silt', 'Silte'],
  ['sand', 'Areia'],
];

export function readSoilFractions({ clayPct, sandPct, siltPct }: SoilSample): SoilFractions {
  return { clay: clayPct, sand: sandPct, silt: siltPct };
}

export interface SoilTexture extends SoilFractions {
  classe: string;
  grupamento: 'muito argilosa' | 'argilosa' | 'arenosa' | 'siltosa' | 'média';
}

/** Percent of their sum; none when an amount is missing or negative, or all are 0. */
export function normalizeSoilFractions({ clay, sand, silt }: SoilFractions): SoilFractions | undefined {
  const sum = clay + sand + silt;
  if (![clay, sand, silt].every((amount) => Number.isFinite(amount) && amount >= 0) || sum <= 0) {
    return undefined;
  }
  return { clay: (clay / sum) * 100, sand: (sand / sum) * 100, silt: (silt / sum) * 100 };
}

/** The amounts may be in any one unit. */
export function classifySoilTexture(amounts: SoilFractions): SoilTexture | undefined {
  const shares = normalizeSoilFractions(amounts);
  if (!shares) return undefined;
  const classe = findTextureClass(shares);
  const round = (percent: number) => Math.round(percent * 10) / 10;
  return {
    classe,
    grupamento: findTextureGroup(shares.clay, classe),
    clay: round(shares.clay),
    sand: round(shares.sand),
    silt: round(shares.silt),
  };
}

/** The texture triangle: the first class whose bounds hold. */
function findTextureClass({ clay, sand, silt }: SoilFractions): string {
  if (clay >= 60) return 'Muito Argilosa';
  if (clay >= 40 && silt >= 40) return 'Argila Siltosa';
  if (clay >= 35 && sand > 45) return 'Argila Arenosa';
  if (clay >= 40) return 'Argila';
  if (clay >= 27 && sand <= 20) return 'Franco Argilo Siltosa';
  if (clay >= 27 && sand <= 45) return 'Franco Argilosa';
  if (clay >= 20 && sand > 45 && silt < 28) return 'Franco Argilo Arenosa';
  if (silt >= 80 && clay < 12) return 'Silte';
  if (silt >= 50) return 'Franco Siltosa';
  if (silt + 1.5 * clay < 15) return 'Areia';
  if (silt + 2 * clay < 30) return 'Areia Franca';
  if (clay >= 7 && clay < 27 && silt >= 28 && silt < 50 && sand <= 52) return 'Franco';
  return 'Franco Arenosa';
}

function findTextureGroup(clay: number, classe: string): SoilTexture['grupamento'] {
  if (clay >= 60) return 'muito argilosa';
  if (clay >= 35) return 'argilosa';
  if (classe === 'Areia' || classe === 'Areia Franca') return 'arenosa';
  return classe === 'Silte' || classe === 'Franco Siltosa' ? 'siltosa' : 'média';
}

/** The world reference base's soil groups in the Brazilian classification. */
export const wrbToSibcsNames: Readonly<Record<string, string>> = {
  Ferralsols: 'Latossolo',
  Acrisols: 'Argissolo',
  Lixisols: 'Argissolo (Lixissolo)',
  Nitisols: 'Nitossolo',
  Cambisols: 'Cambissolo',
  Arenosols: 'Neossolo Quartzarênico',
  Regosols: 'Neossolo Regolítico',
  Leptosols: 'Neossolo Litólico',
  Fluvisols: 'Neossolo Flúvico',
  Gleysols: 'Gleissolo',
  Planosols: 'Planossolo',
  Plinthosols: 'Plintossolo',
  Podzols: 'Espodossolo',
  Vertisols: 'Vertissolo',
  Luvisols: 'Luvissolo',
  Chernozems: 'Chernossolo',
  Phaeozems: 'Chernossolo (Feozem)',
  Kastanozems: 'Chernossolo (Castanozem)',
  Solonetz: 'Planossolo Nátrico',
  Solonchaks: 'Gleissolo Sálico',
  Histosols: 'Organossolo',
  Andosols: 'Andossolo',
  Technosols: 'Solo antropogênico',
  Umbrisols: 'Cambissolo Húmico',
  Alisols: 'Alissolo',
  Durisols: 'Durissolo',
  Stagnosols: 'Gleissolo (Estagnossolo)',
  Retisols: 'Argissolo Acinzentado',
};

/** A soil group as the user knows it; one that the Brazilian classification has no name for keeps its own. */
export const nameSoilGroup = (wrb: string): string => wrbToSibcsNames[wrb] ?? wrb;
