/*
 * Holds the dialogs that the field tools open over the map and shows at most one at a time. The
 * field state's `sheet` names the one to show; a table turns that name into its component, and an
 * empty value shows nothing. The dialogs read their counts from the same state and pass the user's
 * choice to the recording, export or discard functions. Leaving goes through closeFieldSheet,
 * except for the protection sheet, which has a closing function of its own.
 */
import { MapPinned } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { countOf } from '../core/format/format';
import { isNativeApp } from '../platform/native';
import { Button } from '../ui/Button';
import { ConfirmDialog } from '../ui/ConfirmDialog';
import { Dialog } from '../ui/Dialog';
import styles from './FieldDialogs.module.css';
import { closeFieldSheet, type FieldSheet, useFieldState } from './fieldState';
import { openAutostartScreen, requestBatteryExemption } from './track/phoneRecorder';
import { acceptBackgroundDisclosure, closeProtectSheet } from './track/recordingButtons';
import { exportTrack, trackFormats } from './trackFiles/trackExport';
import { discardTrack } from './trackPanel/trackArea';

/**
 * Typed by FieldSheet, so a new kind of sheet won't compile until it has an entry here. The
 * entries are functions so that only the chosen element is created.
 */
const dialogs: Record<FieldSheet, () => ReactNode> = {
  disclosure: () => <BackgroundLocationDisclosure />,
  export: () => <TrackExportSheet />,
  protect: () => <ProtectRecordingSheet />,
  discard: () => <DiscardTrackDialog />,
};

/** What the field tools ask over the map. */
export function FieldDialogs() {
  const sheet = useFieldState((field) => field.sheet);
  // The call returns an element and does not run the dialog itself. Each dialog's hooks therefore
  // belong to its own component, and changing from one sheet to another leaves the order of hooks
  // here intact.
  return sheet ? dialogs[sheet]() : null;
}

/**
 * Says that a browser stops recording when the screen goes off. Without knowing it the surveyor loses the boundary.
 */
export function BackgroundLocationDisclosure() {
  // Decides the title, the browser's warning and the clause about a closed app together, so that
  // the text never promises background recording where the warning denies it.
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

/** What keeps makers of phones from ending the recording. */
export function ProtectRecordingSheet() {
  // Closing the sheet and confirming it both call closeProtectSheet, not closeFieldSheet as in the
  // other dialogs; keep the two alike, so that it makes no difference how the user leaves. The
  // first two steps are buttons that call the phone, while the third is plain text because the
  // user has to do it by hand in the list of recent apps.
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

/** The files that a track can be taken away in. */
export function TrackExportSheet() {
  const points = useFieldState((field) => field.track.points.length);
  const marks = useFieldState((field) => field.marks.length);
  const photos = useFieldState((field) => field.photos.length);
  // What the last finished export returned. Each export overwrites it, so one that returns nothing
  // takes the former message away.
  const [problem, setProblem] = useState<string>();
  // Formats marked isForPhotos are offered only with at least one photo; the others pass the test
  // whatever the count.
  const formats = trackFormats.filter(({ isForPhotos }) => photos > 0 || !isForPhotos);
  // The points are named even when there are none, whereas 0 marks or 0 photos stay a bare 0 that
  // the filter below removes. A track with 120 points, no marks and 3 photos thus lists two parts,
  // not three.
  const counts = [
    countOf(points, 'ponto'),
    marks && countOf(marks, 'marco'),
    photos && countOf(photos, 'foto'),
  ];
  return (
    <Dialog
      title="Exportar trilha"
      place="sheet"
      onClose={closeFieldSheet}
      actions={<Button onClick={closeFieldSheet}>Cancelar</Button>}
    >
      <p className={styles.text}>
        {counts.filter(Boolean).join(' · ')} — gerado no aparelho, funciona offline.
      </p>
      {problem && (
        <p className={styles.problem} role="alert">
          {problem}
        </p>
      )}
      {formats.map((format) => (
        <button
          key={format.id}
          type="button"
          className={styles.option}
          onClick={async () => setProblem(await exportTrack(format))}
        >
          <span>
            <strong>{format.title}</strong>
            <span>{format.description}</span>
          </span>
          <span aria-hidden>⬇</span>
        </button>
      ))}
    </Dialog>
  );
}

/**
 * Nothing is deleted until the user confirms: discardTrack is handed over as onConfirm, while
 * closing only calls closeFieldSheet.
 */
export function DiscardTrackDialog() {
  const marks = useFieldState((field) => field.marks.length);
  const photos = useFieldState((field) => field.photos.length);
  // The bare 0 of an absent kind is dropped before joining, so " e " appears only when there are
  // both marks and photos. Without either, the empty text also removes the clause with its commas.
  const extras = [marks && countOf(marks, 'marco'), photos && countOf(photos, 'foto')]
    .filter(Boolean)
    .join(' e ');
  return (
    <ConfirmDialog
      title="Descartar a trilha?"
      verb="Descartar"
      onClose={closeFieldSheet}
      onConfirm={discardTrack}
    >
      <p className={styles.text}>
        O percurso gravado{extras && `, com ${extras},`} será apagado deste aparelho.
      </p>
    </ConfirmDialog>
  );
}
