/** As the sides of a drawn area show it: 045°30'00". */
export function formatEdgeAzimuth(azimuthDeg: number): string {
  const total = Math.round(azimuthDeg * 3600);
  const [degrees, minutes, seconds] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  const pad = (value: number, digits: number) => String(value).padStart(digits, '0');
  return `${pad(degrees, 3)}°${pad(minutes, 2)}'${pad(seconds, 2)}"`;
}
