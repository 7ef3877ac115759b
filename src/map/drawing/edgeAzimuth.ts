/** An azimuth beside a side of the drawn area: 045°30'00". */
export function formatEdgeAzimuth(azimuthDeg: number): string {
  const totalSeconds = Math.round(azimuthDeg * 3600);
  const degrees = Math.floor(totalSeconds / 3600);
  const minutes = Math.floor(totalSeconds / 60) % 60;
  const seconds = totalSeconds % 60;
  const pad = (value: number, digits: number) => String(value).padStart(digits, '0');
  return `${pad(degrees, 3)}°${pad(minutes, 2)}'${pad(seconds, 2)}"`;
}
