/*
 * Draws a compass rose with the sun on it, above a table of sun times for the map's centre. The
 * heading from useTrueHeading turns both the rose and the sun, while sun.ts supplies the sun's
 * figures for the moment of the render. Without a heading the drawing falls back to north up and a
 * hint on calibrating appears.
 */
import { missingMark } from '../../core/format/formatText';
import type { LatLon } from '../../core/records';
import { MapSheet, ValueCells } from '../MapSheet';
import { compassPointLabel, formatWholeBearing } from '../stakeout/navigationTexts';
import { CompassDial } from './CompassRose';
import styles from './CompassSunSheet.module.css';
import { computeSunPosition, computeSunTimes } from './sun';
import { useTrueHeading } from './useTrueHeading';

interface CompassSunSheetProps {
  /** The map's centre. */
  place: LatLon;
  onClose: () => void;
}

/** Where the sun stands, against the compass of the phone. */
export function CompassSunSheet({ place, onClose }: CompassSunSheetProps) {
  const headingDeg = useTrueHeading(place);
  // One instant serves both calls, so that position and times belong together.
  const now = new Date();
  const sun = computeSunPosition(now, place.lat, place.lon);
  const { sunrise, sunset, solarNoon } = computeSunTimes(now, place.lat, place.lon);
  // Measured at the sun's centre without refraction, whereas computeSunTimes takes −0.833° as its
  // horizon, so the two can differ for some minutes around sunrise and sunset.
  const isUp = sun.altitude > 0;
  // The forward line never turns. With a heading of 90° and the sun at 120° the rose turns by −90°
  // and the sun stands 30° to the right of that line.
  return (
    <MapSheet
      kicker="Orientação em campo"
      title="Bússola & Sol"
      closeLabel="Fechar bússola e sol"
      onClose={onClose}
    >
      <svg className={styles.dial} viewBox="-70 -70 140 140" role="img" aria-label="Bússola">
        <line y2={6 - dialRadius} className={styles.forward} />
        <CompassDial
          radius={dialRadius}
          rotation={-(headingDeg ?? 0)}
          letterRadius={45}
          tickLengths={[8, 4]}
        />
        <circle
          cy={10 - dialRadius}
          r="6"
          transform={`rotate(${sun.azimuth - (headingDeg ?? 0)})`}
          className={isUp ? styles.sun : styles.setSun}
        />
        <circle r="2.5" fill="#ffffff" />
      </svg>
      {headingDeg === null && (
        <p className={styles.calibrate}>
          Sem bússola do aparelho — a rosa mostra o Norte do mapa. Mova o celular em ∞ para calibrar.
        </p>
      )}
      <ValueCells
        cells={[
          [
            'Sol agora',
            isUp
              ? `${compassPointLabel(sun.azimuth)} · ${sun.altitude.toFixed(0)}° alt`
              : 'Abaixo do horizonte',
          ],
          ['Azimute do sol', formatWholeBearing(sun.azimuth)],
          ['Nascer do sol', formatClockTime(sunrise)],
          ['Pôr do sol', formatClockTime(sunset)],
          ['Meio-dia solar', formatClockTime(solarNoon)],
          [
            'Rumo do aparelho',
            headingDeg === null
              ? missingMark
              : `${formatWholeBearing(headingDeg)} ${compassPointLabel(headingDeg)}`,
          ],
        ]}
      />
      <p className={styles.note}>
        Posição do sol calculada para o centro do mapa e a hora atual. Útil para luz, sombra e direção em
        campo.
      </p>
    </MapSheet>
  );
}

/**
 * In viewBox units, which reach 70 from the centre; the sun circles at 58 − 10 = 48.
 */
const dialRadius = 58;

/**
 * Uses the device's time zone, not that of the place. Null, as on a day without sunrise, gives the
 * missing mark.
 */
export function formatClockTime(time: Date | null): string {
  return time ? time.toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit' }) : missingMark;
}
