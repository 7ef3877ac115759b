/** "02/06": one of a plan's sheets, and how many there are. */
export function numberSheet(number: number, count: number): string {
  return [number, count].map((part) => String(part).padStart(2, '0')).join('/');
}
