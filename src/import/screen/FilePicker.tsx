import { type DragEvent, type RefObject, useState } from 'react';
import { hasBackend } from '../../platform/backend/backend';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { Icon } from '../../ui/drawing/icons';
import { HiddenFileField } from '../../ui/fields/HiddenFileField';
import { Chip, Notice, Progress } from '../../ui/Notice';
import { importFormats, listFileTypes } from '../formats';
import { ImportFrame } from './ImportFrame';
import styles from './import.module.css';

export const acceptedImportExtensions = importFormats.flatMap(({ extensions }) => extensions);

/** What a collector writes itself goes first. */
const hintedFormats = importFormats.toSorted(
  (a, b) => Number(b.id === 'landstar-html') - Number(a.id === 'landstar-html'),
);
const supportedFormats = hintedFormats.flatMap(({ hint }) => (hint ? [hint] : []));

interface FilePickerProps {
  inputRef: RefObject<HTMLInputElement | null>;
  isBusy: boolean;
  error: string;
  onFile: (file: File) => void;
  onSatelliteDraw?: () => void;
  onBack?: () => void;
}

export function FilePicker({ inputRef, isBusy, error, onFile, onSatelliteDraw, onBack }: FilePickerProps) {
  const [isDragging, setIsDragging] = useState(false);

  const onDrag = (event: DragEvent, isOver: boolean) => {
    event.preventDefault();
    setIsDragging(isOver);
  };

  return (
    <ImportFrame subtitle="Selecione o arquivo com os dados coletados" onBack={onBack}>
      <button
        type="button"
        className={`${styles.dropZone} ${isDragging ? styles.dragging : ''}`}
        onClick={() => inputRef.current?.click()}
        onDragOver={(event) => onDrag(event, true)}
        onDragLeave={(event) => onDrag(event, false)}
        onDrop={(event) => {
          onDrag(event, false);
          const [file] = event.dataTransfer.files;
          if (file) onFile(file);
        }}
      >
        <Icon name="file-import" size={44} />
        <strong>{isDragging ? 'Solte o arquivo aqui' : 'Toque para selecionar arquivo'}</strong>
        <span className={styles.faint}>ou arraste e solte aqui</span>
        <span className={styles.chips}>
          {acceptedImportExtensions.map((extension) => (
            <Chip key={extension}>{extension}</Chip>
          ))}
        </span>
      </button>
      <HiddenFileField ref={inputRef} accept={listFileTypes(importFormats)} onPick={onFile} />
      {isBusy && <Progress label="Processando arquivo…" />}
      {error && (
        <Notice tone="error">
          <span className={styles.error}>
            <Icon name="alert-triangle" size={20} />
            <span>{error}</span>
          </span>
        </Notice>
      )}
      {onSatelliteDraw && (
        <Button block className={styles.satellite} onClick={onSatelliteDraw} icon={<Icon name="satellite" />}>
          <span>
            <strong>Desenhar no Satélite</strong>
            <span className={styles.detail}>Demarcação sobre imagem de satélite</span>
          </span>
        </Button>
      )}
      <Card
        title={
          <span className={styles.iconTitle}>
            <Icon name="file-import" size={20} />
            Formatos suportados
          </span>
        }
      >
        <ul className={styles.formats}>
          {supportedFormats.map(([lead, text]) => (
            <li key={lead}>
              <strong>{lead}</strong> {text}
            </li>
          ))}
        </ul>
      </Card>
      <p className={styles.faint}>
        <strong>Privacidade:</strong> o arquivo é lido no seu aparelho e não é enviado.
        {hasBackend() && ' O projeto criado a partir dele é copiado para a sua conta.'}
      </p>
    </ImportFrame>
  );
}
