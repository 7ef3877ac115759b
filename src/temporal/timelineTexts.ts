const dateFormat = new Intl.DateTimeFormat('pt-BR', {
  day: '2-digit',
  month: 'short',
  year: 'numeric',
  timeZone: 'UTC',
});

/** A day as "05 de mar. de 2019"; what is no date stays as it is. */
export function formatReleaseDate(text: string | undefined, fallback = 'Não informada'): string {
  if (!text) return fallback;
  const time = Date.parse(text);
  return Number.isNaN(time) ? text : dateFormat.format(time);
}

export function formatResolution(metres: number): string {
  return `${metres.toLocaleString('pt-BR', { maximumFractionDigits: 2 })} m/pixel`;
}
