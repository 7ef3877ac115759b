/*
 * Connects the map's groups to the sheets, panels and dialogs of the field tools, and draws the
 * coordinate readout over the middle of the map. The components take what they show from `map` and
 * from the sheet's subject, and hold no state of their own. What the user does goes back as a call
 * to the group concerned, such as `stakeout`, `profile` or `field`.
 */
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import { CompassSunSheet } from '../../field/compass/CompassSunSheet';
import { ElevationProfileSheet } from '../../field/elevation/ElevationProfileSheet';
import { FieldDialogs } from '../../field/FieldDialogs';
import { PhotoViewer } from '../../field/photos/PhotoViewer';
import { StakeoutPanel } from '../../field/stakeout/StakeoutPanel';
import type { StakeoutTarget } from '../../field/stakeout/stakeout';
import { UtmTargetSheet } from '../../field/stakeout/UtmTargetSheet';
import { computeUtmReadout, formatUtmReadout } from '../../field/stakeout/utmEntry';
import { copyText } from '../../platform/device/clipboard';
import { useRestingView } from '../../surface/useSurfaceView';
import { nameOfVertex } from '../drawing/drawnArea';
import type { SheetProps } from '../groups';
import { beginNavigating } from '../modes/navigate';
import { parseCoordinateQuery } from '../search/coordinateQuery';
import { FramedGround } from '../view/FramedGround';
import styles from './FieldSheets.module.css';
import type { ProfileReading } from './useElevationProfile';

export function StakeoutSheet({ map: { stakeout }, subject: target }: SheetProps<StakeoutTarget>) {
  // Stopping is a choice without a target.
  return <StakeoutPanel target={target} onStop={() => stakeout.choose()} />;
}

/** A typed target is shown at least this near. */
const leastTargetZoom = 16;

/**
 * Typed text is read by the same parser as the map's search. Confirming adds the target, begins
 * navigating and then moves the map there.
 */
export function UtmEntrySheet({ map: { stakeout, mode, surface } }: SheetProps) {
  return (
    <UtmTargetSheet
      lookedAt={surface.latest()}
      readPlace={parseCoordinateQuery}
      onClose={() => stakeout.openEntry(false)}
      onConfirm={(place) => {
        stakeout.add(place);
        beginNavigating({ mode });
        // The view is read again at this moment, since the map may have changed after the sheet
        // was drawn. From zoom 12 the map goes in to 16; a view at 18 stays at 18.
        surface.show(place, Math.max(surface.latest().zoom, leastTargetZoom));
      }}
    />
  );
}

export function SunSheet({ map: { surface, field } }: SheetProps) {
  return <CompassSunSheet place={useRestingView(surface)} onClose={field.toggleSun} />;
}

export function ElevationSheet({
  map: { profile, surface, area },
  subject: { samples },
}: SheetProps<ProfileReading>) {
  // A corner that was moved since the profile was read has no place on it.
  const corners = area.vertices.flatMap(({ lat, lon }, index) => {
    // Both numbers must be exactly equal, so even a slightly moved corner finds no sample. Until
    // the samples are there, the list of corners is empty.
    const sample = samples?.find((read) => read.lat === lat && read.lon === lon);
    // The name goes by the index in the area, not in this shorter list: if the second of four
    // corners was moved, the other three keep their names.
    return sample ? { name: nameOfVertex(area.vertices, index), distM: sample.distM } : [];
  });
  return (
    <>
      <ElevationProfileSheet profile={samples} corners={corners} onClose={profile.close} />
      <FramedGround
        surface={surface}
        // It can be cleared beside its profile.
        findBox={() => (area.vertices.length > 0 ? boxOfPlaces(area.vertices) : undefined)}
        occasion={samples}
      />
    </>
  );
}

/** What the field tools ask, and a photo taken on the way. */
export function FieldQuestions() {
  return (
    <>
      <FieldDialogs />
      <PhotoViewer />
    </>
  );
}

/** A crosshair on the middle of the view with its coordinates. */
export function CentreReadout({ map: { surface, notices } }: SheetProps) {
  const { lat, lon } = useRestingView(surface);
  // The clipboard gets this text as it is. The no-break spaces below go only into the shown copy,
  // so that they don't end up in what the user pastes.
  const text = formatUtmReadout(computeUtmReadout(lat, lon));
  // Where the line breaks, a letter stays with its number.
  const shown = text.replace(/([EN]) /g, '$1\u00a0');
  return (
    <div className={styles.readout}>
      <svg width="44" height="44" viewBox="0 0 44 44" aria-hidden="true">
        <path d="M22 7v10M22 27v10M7 22h10M27 22h10" />
        <circle cx="22" cy="22" r="1.6" />
      </svg>
      <button
        type="button"
        aria-label="Copiar coordenada UTM do centro"
        data-map-control
        onClick={async () => {
          if (await copyText(text)) notices.tell('done', 'Coordenada UTM copiada.');
          else notices.tell('selection', 'Não foi possível copiar a coordenada.');
        }}
      >
        ⌖ {shown} · copiar
      </button>
    </div>
  );
}
