/** An angle from 0 on in degrees; NaN where its minutes or seconds are 60 or more. */
export function joinDms(degrees: number, minutes = 0, seconds = 0): number {
  const areSixtieths = [minutes, seconds].every((part) => part >= 0 && part < 60);
  return areSixtieths ? degrees + minutes / 60 + seconds / 3600 : Number.NaN;
}
