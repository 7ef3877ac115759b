/** The world reference base's soil groups in the Brazilian classification. */
const wrbToSibcsNames: Readonly<Record<string, string>> = {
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
