import { useWaitingFiles } from '../platform/device/shareSheet';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';

/** Offers a file whose making took too long for the phone's share sheet to open by itself. */
export function WaitingFileDialog() {
  const [file] = useWaitingFiles();
  if (!file) return null;
  return (
    <Dialog
      title="Arquivo pronto"
      onClose={file.drop}
      actions={
        <>
          <Button onClick={file.drop}>Agora não</Button>
          <Button variant="primary" onClick={file.share}>
            Compartilhar
          </Button>
        </>
      }
    >
      <p>{file.name}</p>
    </Dialog>
  );
}
