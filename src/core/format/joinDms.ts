/**
 * An angle from 0 on in degrees; NaN where its minutes or seconds are more than 60. 60 itself is the next unit:
 * programs that round the seconds by themselves write 14'60,000" for 14'59,9996".
 */
export function joinDms(degrees: number, minutes = 0, seconds = 0): number {
  const areSixtieths = [minutes, seconds].every((part) => part >= 0 && part <= 60);
  const isWithinDegree = minutes * 60 + seconds <= 3600;
  return areSixtieths && isWithinDegree ? degrees + minutes / 60 + seconds / 3600 : Number.NaN;
}
