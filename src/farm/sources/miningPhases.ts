import type { ChipTone } from '../../print/pulseKit';

interface PhaseTexts {
  plain: string;
  /** On the chip of the printed dossier. */
  short: string;
}

/** The phases of a mining process as ANM calls them, in words that a farmer knows. */
const phases: Readonly<Record<string, PhaseTexts>> = {
  'REQUERIMENTO DE PESQUISA': {
    plain: 'Alguém PEDIU para pesquisar minério aqui',
    short: 'PEDIDO DE PESQUISA',
  },
  'AUTORIZAÇÃO DE PESQUISA': { plain: 'Pesquisa mineral AUTORIZADA', short: 'PESQUISA AUTORIZADA' },
  'DIREITO DE REQUERER A LAVRA': {
    plain: 'Pesquisa concluída — pode pedir extração',
    short: 'PODE PEDIR LAVRA',
  },
  'REQUERIMENTO DE LAVRA': { plain: 'Pedido de EXTRAÇÃO em análise', short: 'PEDIDO DE EXTRAÇÃO' },
  'CONCESSÃO DE LAVRA': { plain: 'EXTRAÇÃO AUTORIZADA (lavra ativa)', short: 'LAVRA ATIVA' },
  'REQUERIMENTO DE LAVRA GARIMPEIRA': { plain: 'Pedido de garimpo em análise', short: 'PEDIDO DE GARIMPO' },
  'LAVRA GARIMPEIRA': { plain: 'GARIMPO autorizado', short: 'GARIMPO ATIVO' },
  'REQUERIMENTO DE LICENCIAMENTO': {
    plain: 'Pedido de licenciamento em análise',
    short: 'PEDIDO DE LICENÇA',
  },
  LICENCIAMENTO: { plain: 'Licenciamento mineral ativo', short: 'LICENCIAMENTO ATIVO' },
  'REQUERIMENTO DE REGISTRO DE EXTRAÇÃO': {
    plain: 'Pedido de registro de extração',
    short: 'PEDIDO DE EXTRAÇÃO',
  },
  'REGISTRO DE EXTRAÇÃO': {
    plain: 'Extração registrada (uso em obra pública)',
    short: 'EXTRAÇÃO REGISTRADA',
  },
  'APTO PARA DISPONIBILIDADE': { plain: 'Área liberada para novos pedidos', short: 'ÁREA LIBERADA' },
  DISPONIBILIDADE: { plain: 'Área em oferta pública da ANM', short: 'EM OFERTA NA ANM' },
};

export const anmPhasePlainTexts: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(phases).map(([phase, { plain }]) => [phase, plain]),
);

const longestLabel = 22;

/** A phase as its chip names it; one that isn't listed keeps the beginning of its name. */
export function anmPhaseShortLabel(phase: string): string {
  const name = phase.toUpperCase().trim();
  return phases[name]?.short ?? name.slice(0, longestLabel);
}

/** Red where the ground may be dug up now, and where prospectors have only asked to. */
export function anmPhaseTone(phase: string): ChipTone {
  const name = phase.toUpperCase();
  if (/CONCESSÃO DE LAVRA|LAVRA GARIMPEIRA/.test(name) || name === 'LICENCIAMENTO') return 'danger';
  return name.includes('DISPONIBILIDADE') ? 'neutro' : 'warn';
}
