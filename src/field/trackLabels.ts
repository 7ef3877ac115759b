/** For exported files, which write a point as decimal mark. */
export function formatTrackLength(metres: number): string {
  return metres >= 1000 ? `${(metres / 1000).toFixed(2)} km` : `${metres.toFixed(0)} m`;
}

/** Minutes are not capped: a long walk shows 75:03. */
export function formatElapsed(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  return `${String(Math.floor(seconds / 60)).padStart(2, '0')}:${String(seconds % 60).padStart(2, '0')}`;
}

/** The day of the last point or photo. */
export function formatTrackDate(taken: readonly { t: number }[]): string {
  return new Date(taken.at(-1)?.t ?? Date.now()).toLocaleDateString('pt-BR');
}

export function formatLocalTime(t: number): string {
  return new Date(t).toLocaleString('pt-BR');
}

const shortTrackMessage = 'Trilha muito curta para exportar (mín. 2 pontos).';

export function requireTwoPoints(points: readonly unknown[]): void {
  if (points.length < 2) throw new Error(shortTrackMessage);
}
