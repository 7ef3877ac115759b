declare module 'magvar' {
  /** Degrees by which magnetic north lies east of true north; altitude in kilometres. */
  export function magvar(
    latitude: number,
    longitude: number,
    altitude?: number,
    when?: number | Date,
  ): number;
}
