/*
 * Asks the user to agree before trail recording begins, with a text that depends on whether the
 * app runs natively or in a browser. The primary button is the one way to
 * acceptBackgroundDisclosure; "Agora não" and the dialog's own closing share closeFieldSheet, so a
 * dismissal is never taken for consent.
 */
import { MapPinned } from 'lucide-react';
import { isNativeApp } from '../platform/native';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import styles from './FieldDialogs.module.css';
import { closeFieldSheet } from './fieldState';
import { acceptBackgroundDisclosure } from './track/recordingButtons';

/**
 * Says that a browser stops recording when the screen goes off. Without knowing it the surveyor loses the boundary.
 */
export function BackgroundLocationDisclosure() {
  // This one answer picks the title, the screen warning and the clause about a closed app, which
  // have to agree: a browser text that spoke of recording in the background would contradict the
  // warning that the screen must stay lit.
  const isNative = isNativeApp();
  return (
    <Dialog
      title={isNative ? 'Localização em segundo plano — modo trilha' : 'Localização — modo trilha'}
      place="sheet"
      onClose={closeFieldSheet}
      actions={
        <>
          <Button onClick={closeFieldSheet}>Agora não</Button>
          <Button variant="primary" className={styles.wide} onClick={acceptBackgroundDisclosure}>
            Ativar modo trilha
          </Button>
        </>
      }
    >
      <MapPinned size={34} className={styles.icon} aria-hidden />
      {!isNative && (
        <p className={styles.text}>
          <strong>No navegador, a trilha só é gravada com a tela acesa e o Velunor aberto.</strong> Não
          bloqueie o celular nem o guarde com a tela apagada: esse trecho ficaria sem registro.
        </p>
      )}
      <p className={styles.text}>
        O Velunor coleta dados de localização para permitir a gravação de trilhas técnicas de campo,
        acompanhamento de percurso, locação e registro de coordenadas
        {isNative && ', inclusive quando o app está fechado ou não está em uso'}, quando você ativa o modo
        trilha. Esses dados são usados para funcionalidades técnicas de topografia e georreferenciamento. Não
        usamos sua localização para publicidade e não vendemos esses dados a terceiros.
      </p>
    </Dialog>
  );
}
