import { useState } from 'react';
import { isFromHomeScreen, isNativeApp } from '../../platform/native';
import { readText, writeText } from '../../platform/store/keyValueStore';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';

const toldKey = 'velunor:browser-tab-warning:v1';

/**
 * Shown once, before work that is stored on this device only: an iPhone deletes what a browser tab has stored, but not
 * what a program on its home screen has.
 */
export function BrowserTabWarning() {
  const [isOpen, setOpen] = useState(
    () => isFromHomeScreen() === false && !isNativeApp() && readText(toldKey) === null,
  );
  if (!isOpen) return null;
  const close = () => {
    writeText(toldKey, 'told');
    setOpen(false);
  };
  return (
    <Dialog
      title="Leve o Velunor para a Tela de Início"
      onClose={close}
      actions={
        <Button variant="primary" onClick={close}>
          Entendi
        </Button>
      }
    >
      <p>
        Numa aba do navegador, o iPhone apaga fotos, trilhas e desenhos, que ficam só neste aparelho, depois
        de sete dias de uso sem abrir o Velunor.
      </p>
      <p>
        Antes de começar, toque em Compartilhar, no navegador, e em “Adicionar à Tela de Início”; depois abra
        o Velunor por lá. O que já foi feito nesta aba não vai junto: exporte antes.
      </p>
    </Dialog>
  );
}
