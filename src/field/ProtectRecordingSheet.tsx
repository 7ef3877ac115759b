/*
 * Shows a sheet with three steps that keep a recording running in the background. The first two
 * are buttons that call the phone through backgroundPermissions, and the third is only text, as
 * the user must do it by hand. No step is checked off, and the sheet stays open until the user
 * closes it.
 */
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { openAutostartScreen, requestBatteryExemption } from './backgroundPermissions';
import styles from './FieldDialogs.module.css';
import { closeProtectSheet } from './track/recordingButtons';

/** What keeps makers of phones from ending the recording. */
export function ProtectRecordingSheet() {
  // Both phone calls do nothing outside the native app and log their failures instead of throwing,
  // so they can serve as click handlers directly. The battery request also notes its time, which
  // keeps the automatic prompt quiet for a week.
  return (
    <Dialog
      title="🛡 Proteger a gravação neste aparelho"
      place="sheet"
      onClose={closeProtectSheet}
      actions={
        <Button variant="primary" onClick={closeProtectSheet}>
          Pronto, pode gravar
        </Button>
      }
    >
      <p className={styles.text}>
        Xiaomi/Redmi e similares "matam" apps em segundo plano por padrão. Estes 3 passos garantem a trilha
        gravando por horas com a tela apagada:
      </p>
      <button type="button" className={styles.option} onClick={openAutostartScreen}>
        <span>
          <strong>1. Ativar "Início automático"</strong>
          <span>Abre a tela do sistema — ligue a chave do Velunor</span>
        </span>
      </button>
      <button type="button" className={styles.option} onClick={requestBatteryExemption}>
        <span>
          <strong>2. Bateria sem restrições</strong>
          <span>Permita quando o Android perguntar</span>
        </span>
      </button>
      <div className={styles.step}>
        <strong>3. Travar o app nos recentes</strong>
        <span>Abra os apps recentes, segure o Velunor e toque no cadeado 🔒</span>
      </div>
    </Dialog>
  );
}
