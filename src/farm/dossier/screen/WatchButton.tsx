/*
 * Shows one toggle that watches a property or, after a question, stops watching it. The stored
 * state is read once on mounting and then mirrored locally, so the label changes without another
 * read. Adding goes straight to watchFarm, whose null result leaves the button unwatched, while
 * removing goes through StopWatchingDialog, and the label changes only when that reports back.
 */
import { useState } from 'react';
import type { PublicFeature } from '../../../core/earth/publicFeature';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { identifyProperty } from '../../../temporal/reportParts/reportProperty';
import { Button } from '../../../ui/Button';
import { Dialog } from '../../../ui/Dialog';
import { StopWatchingDialog } from '../../alertsCenter/StopWatchingDialog';
import { geometryBbox } from '../../farmRecords';
import { nameProperty } from '../../farmTexts';
import { watchFarm, watchIdOf } from '../../watchFarm';
import { isFarmWatched } from '../../watchlist';
import styles from './dossier.module.css';

/** Puts the property on the list of watched farms, and takes it off again after a question. */
export function WatchButton({ feature }: { feature: PublicFeature }) {
  const { titulo, codigo, sourceLabel } = nameProperty(feature);
  const { areaHa = null, geometry, surveyKey } = feature;
  // Computed once per mount, so another property needs a remount; FarmDossierScreen forces it with
  // key={feature.id}.
  const [id] = useState(() => watchIdOf(feature));
  const [isWatched, setIsWatched] = useState(() => isFarmWatched(id));
  const [isLeaving, setIsLeaving] = useState(false);
  const [isRefused, setIsRefused] = useState(false);
  const watch = () => {
    const { municipio, uf } = identifyProperty(feature);
    const facts = { id, titulo, codigo, municipio, uf, sourceLabel, areaHa };
    const farm = watchFarm({ ...facts, geometry, surveyKey });
    setIsWatched(farm !== null);
    // The dialog blames lack of space, so it opens only for a geometry that has a bounding box.
    // Without one, a null farm merely leaves the button unwatched.
    setIsRefused(farm === null && geometryBbox(geometry) !== null);
    recordToolUsage('satellite', 'farm_watch', 'add', { label: 'Monitorar fazenda' });
  };
  return (
    <>
      <button
        type="button"
        className={`${styles.watch} ${isWatched ? styles.watching : ''}`}
        aria-label={isWatched ? 'Vigiando: parar de monitorar esta fazenda' : 'Monitorar esta fazenda'}
        onClick={() => (isWatched ? setIsLeaving(true) : watch())}
      >
        {isWatched ? '✓ VIGIANDO' : '🔔 MONITORAR'}
      </button>
      {isLeaving && (
        <StopWatchingDialog
          farm={{ id, name: titulo }}
          onClose={() => setIsLeaving(false)}
          onStopped={() => {
            setIsLeaving(false);
            // isFarmWatched isn't asked again after mounting, so the label has to be reset by
            // hand.
            setIsWatched(false);
            recordToolUsage('satellite', 'farm_watch', 'remove', { label: 'Parar de monitorar fazenda' });
          }}
        />
      )}
      {isRefused && (
        <Dialog
          title="A fazenda não está sendo monitorada"
          onClose={() => setIsRefused(false)}
          actions={<Button onClick={() => setIsRefused(false)}>Entendi</Button>}
        >
          <p>
            O aparelho está sem espaço para guardá-la. Exclua projetos antigos e toque em Monitorar de novo.
          </p>
        </Dialog>
      )}
    </>
  );
}
