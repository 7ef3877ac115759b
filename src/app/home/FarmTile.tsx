/*
 * Shows the counters of the watched farms as a tile on the home screen and opens the alerts centre
 * over it. The centre's code and its monitor sources are loaded through LazyScreen, not with the
 * tile. The counters are refreshed when the centre reports a check and when it closes, so the tile
 * follows what happened inside.
 */
import { type ComponentProps, useState } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { FarmAlertsCenter } from '../../farm/alertsCenter/FarmAlertsCenter';
import { describeFarms, useFarmCounters } from '../../farm/useFarmCounters';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { type LazyPart, LazyScreen } from '../shell/LazyScreen';
import styles from './homeTiles.module.css';

/**
 * The caller need not supply monitorSources: load adds them itself.
 */
const farmAlertsCenter: LazyPart<Omit<ComponentProps<typeof FarmAlertsCenter>, 'monitorSources'>> = {
  async load() {
    const [{ FarmAlertsCenter: Center }, { buildMonitorSources }] = await Promise.all([
      import('../../farm/alertsCenter/FarmAlertsCenter'),
      import('../../farm/check/monitorSources'),
    ]);
    // Built once per load, outside the returned component, so that each render passes the same
    // sources on.
    const monitorSources = buildMonitorSources();
    return (props) => <Center {...props} monitorSources={monitorSources} />;
  },
};

/** The disc has room for one digit. */
const mostCounted = 9;

/** What is new on the watched farms; a tap opens their alerts over the home screen. */
export function FarmTile({ onShowOnMap }: { onShowOnMap: (features: PublicFeature[]) => void }) {
  const [counters, refresh] = useFarmCounters();
  const { unseen, atRisk, alerted } = counters;
  const [open, setOpen] = useState(false);
  // The counters are read again on closing, since alerts may have been seen in the meantime.
  const close = () => {
    setOpen(false);
    refresh();
  };
  // Any of the three counters above zero alarms the row, but the disc counts only unseen alerts:
  // 12 gives "9+", 9 gives "9", and 0 gives the satellite even when a farm is at risk.
  return (
    <>
      <button
        type="button"
        className={`${styles.row} ${unseen + atRisk + alerted > 0 ? styles.alarmed : styles.calm}`}
        onClick={() => setOpen(true)}
      >
        <span className={styles.rowText}>
          <strong>🔔 Minhas Fazendas</strong>
          <span className={styles.note}>{describeFarms(counters)}</span>
          <SpokenOnly>Abrir monitoramento das minhas fazendas</SpokenOnly>
        </span>
        <span className={styles.disc}>{unseen > mostCounted ? `${mostCounted}+` : unseen || '🛰'}</span>
      </button>
      {open && (
        <LazyScreen
          part={farmAlertsCenter}
          props={{
            onClose: close,
            onChecked: refresh,
            // The centre closes first, or it would still be open over the home screen when the
            // user returns from the map.
            onShowOnMap: (features) => {
              close();
              onShowOnMap(features);
            },
          }}
        />
      )}
    </>
  );
}
