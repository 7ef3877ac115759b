/*
 * Turns the legal phase of a mining process into the wording and the tone of its chip.
 */
import type { ChipTone } from '../../print/pulseKit';

const shortLabels: Readonly<Record<string, string>> = {
  'REQUERIMENTO DE PESQUISA': 'PEDIDO DE PESQUISA',
  'AUTORIZAÇÃO DE PESQUISA': 'PESQUISA AUTORIZADA',
  'DIREITO DE REQUERER A LAVRA': 'PODE PEDIR LAVRA',
  'REQUERIMENTO DE LAVRA': 'PEDIDO DE EXTRAÇÃO',
  'CONCESSÃO DE LAVRA': 'LAVRA ATIVA',
  'REQUERIMENTO DE LAVRA GARIMPEIRA': 'PEDIDO DE GARIMPO',
  'LAVRA GARIMPEIRA': 'GARIMPO ATIVO',
  'REQUERIMENTO DE LICENCIAMENTO': 'PEDIDO DE LICENÇA',
  LICENCIAMENTO: 'LICENCIAMENTO ATIVO',
  'REQUERIMENTO DE REGISTRO DE EXTRAÇÃO': 'PEDIDO DE EXTRAÇÃO',
  'REGISTRO DE EXTRAÇÃO': 'EXTRAÇÃO REGISTRADA',
  'APTO PARA DISPONIBILIDADE': 'ÁREA LIBERADA',
  DISPONIBILIDADE: 'EM OFERTA NA ANM',
};

/**
 * Cuts only names missing from the table above; the listed labels have at most 19 characters.
 */
const longestLabel = 22;

/** A phase of a mining process as its chip names it. */
export function anmPhaseShortLabel(phase: string): string {
  // The keys are upper case without outer spaces, so the name is brought to that form before the
  // lookup.
  const name = phase.toUpperCase().trim();
  return shortLabels[name] ?? name.slice(0, longestLabel);
}

export function anmPhaseTone(phase: string): ChipTone {
  const name = phase.toUpperCase();
  // `LICENCIAMENTO` is compared whole, so that `REQUERIMENTO DE LICENCIAMENTO`, a mere request,
  // stays at `warn`.
  if (/CONCESSÃO DE LAVRA|LAVRA GARIMPEIRA/.test(name) || name === 'LICENCIAMENTO') return 'danger';
  return name.includes('DISPONIBILIDADE') ? 'neutro' : 'warn';
}
