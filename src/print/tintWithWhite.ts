/** A colour written as #rrggbb, moved towards white by a share from 0 to 1; any other notation stays as it is. */
export function tintWithWhite(color: string, share: number): string {
  if (!/^#[0-9a-f]{6}$/i.test(color)) return color;
  const channels = [1, 3, 5].map((start) => {
    const channel = Number.parseInt(color.slice(start, start + 2), 16);
    const tinted = Math.round(channel + (255 - channel) * share);
    return Math.max(0, Math.min(255, tinted)).toString(16).padStart(2, '0');
  });
  return `#${channels.join('')}`;
}
