/*
 * Shows a strip while the map works offline, worded by whether there is a connection; the button
 * that ends field mode is there whenever that mode is on, even without internet.
 */
import { setFieldMode, useConnectivity } from '../../platform/network/fieldMode';
import styles from './FieldModeBanner.module.css';

/** Tells that the map works from what is on the device. */
export function FieldModeBanner() {
  const { online, fieldMode, effectiveOffline } = useConnectivity();
  if (!effectiveOffline) return null;
  return (
    <div className={styles.banner} role="status" data-map-control>
      <span className={styles.dot} />
      <span>{online ? 'Modo campo ativo' : 'Sem internet — usando dados disponíveis no aparelho'}</span>
      {fieldMode && (
        <button type="button" className={styles.off} onClick={() => setFieldMode(false)}>
          Desativar
        </button>
      )}
    </div>
  );
}
