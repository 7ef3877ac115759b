import { isFiniteNumber, normalizeDegrees } from '../../core/numbers';

interface OrientationReading {
  absolute?: boolean;
  alpha?: number | null;
  /** Some phones answer a finished compass heading instead. */
  webkitCompassHeading?: number;
}

type OrientationEventClass = { requestPermission?: () => Promise<string> };

const eventNames = ['deviceorientationabsolute', 'deviceorientation'] as const;

/**
 * Where the top of the picture points, in degrees clockwise from magnetic north in [0, 360); null when the event knows
 * no north. Phones tell where their own top points, which is a side of the picture once it has turned with them.
 */
export function headingFromOrientation(event: OrientationReading, pictureTurnDeg = 0): number | null {
  const { webkitCompassHeading, absolute, alpha } = event;
  if (isFiniteNumber(webkitCompassHeading)) {
    return normalizeDegrees(webkitCompassHeading + pictureTurnDeg);
  }
  return absolute && isFiniteNumber(alpha) ? normalizeDegrees(360 - alpha + pictureTurnDeg) : null;
}

const readEventClass = () =>
  (globalThis as { DeviceOrientationEvent?: OrientationEventClass }).DeviceOrientationEvent;

/** What follows the compass from the moment on that the user allows it. */
const waiting = new Set<() => void>();
let isGranted = false;

/** Safari asks for the compass only within a tap: the one that leads to a picture of it calls this. */
export function askForCompass(): void {
  const follow = (answer: string) => {
    if (answer !== 'granted') return;
    isGranted = true;
    for (const subscribe of waiting) subscribe();
    waiting.clear();
  };
  readEventClass()
    ?.requestPermission?.()
    .then(follow, () => {});
}

/** Follows the phone's compass until the answered function is called; silent where there is none. */
export function watchDeviceHeading(onHeading: (magneticDeg: number) => void): () => void {
  const eventClass = readEventClass();
  if (typeof window === 'undefined' || !eventClass) return () => {};
  const read = (event: Event) => {
    const heading = headingFromOrientation(event as OrientationReading, screen.orientation?.angle);
    if (heading !== null) onHeading(heading);
  };
  const subscribe = () => {
    for (const name of eventNames) window.addEventListener(name, read);
  };
  if (eventClass.requestPermission && !isGranted) {
    waiting.add(subscribe);
    askForCompass();
  } else subscribe();
  return () => {
    waiting.delete(subscribe);
    for (const name of eventNames) window.removeEventListener(name, read);
  };
}
