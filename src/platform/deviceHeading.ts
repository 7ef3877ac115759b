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
  if (typeof webkitCompassHeading === 'number' && !Number.isNaN(webkitCompassHeading)) {
    return turn(webkitCompassHeading + pictureTurnDeg);
  }
  return absolute && typeof alpha === 'number' ? turn(360 - alpha + pictureTurnDeg) : null;
}

function turn(degrees: number): number {
  return ((degrees % 360) + 360) % 360;
}

/** Follows the phone's compass until the answered function is called; silent where there is none. */
export function watchDeviceHeading(onHeading: (magneticDeg: number) => void): () => void {
  const eventClass = (globalThis as { DeviceOrientationEvent?: OrientationEventClass })
    .DeviceOrientationEvent;
  if (typeof window === 'undefined' || !eventClass) return () => {};
  let isStopped = false;
  const read = (event: Event) => {
    const heading = headingFromOrientation(event as OrientationReading, screen.orientation?.angle);
    if (heading !== null) onHeading(heading);
  };
  const subscribe = () => {
    if (isStopped) return;
    for (const name of eventNames) window.addEventListener(name, read);
  };
  if (eventClass.requestPermission) {
    eventClass.requestPermission().then(
      (answer) => answer === 'granted' && subscribe(),
      () => {},
    );
  } else subscribe();
  return () => {
    isStopped = true;
    for (const name of eventNames) window.removeEventListener(name, read);
  };
}
