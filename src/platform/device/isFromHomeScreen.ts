/**
 * Whether the program was opened from an iPhone's or iPad's home screen; undefined on all other devices, where
 * browsers don't tell it this way.
 */
export function isFromHomeScreen(): boolean | undefined {
  return typeof navigator === 'undefined' ? undefined : (navigator as { standalone?: boolean }).standalone;
}
