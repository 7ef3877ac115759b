/*
 * Renames a whole point list in one step, after a confirming question, and offers the way back.
 * The panel keeps only input and display state; the points belong to the caller, and both renaming
 * and undoing hand a new list to the same onChange. Opening the panel shows prefix, start and
 * zeros, from which a preview is computed at each render. The button there merely opens the
 * dialog, and only its confirmation changes the list. The undo notice is drawn from the field
 * names that the points themselves carry, so it does not depend on this component's state.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { countOf } from '../core/format/format';
import type { SurveyPoint } from '../core/records';
import { listFirst } from '../core/texts';
import { ActionNotice } from '../ui/ActionNotice';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { Icon } from '../ui/drawing/icons';
import { CheckField, TextField } from '../ui/fields/Field';
import styles from './AutoRenamePanel.module.css';
import {
  computeNamePadding,
  formatRenamePreview,
  renamePointsSequentially,
  restoreFieldNames,
  usualPrefix,
} from './pointNames';

/** So many of the former names are shown. */
const namedPoints = 3;

interface AutoRenamePanelProps {
  points: readonly SurveyPoint[];
  onChange: (points: SurveyPoint[]) => void;
}

/** Names a whole list in sequence: V1, V2, V3… The names of the field book can be had back. */
export function AutoRenamePanel({ points, onChange }: AutoRenamePanelProps) {
  const [isOpen, setOpen] = useState(false);
  // Separate from isOpen: the dialog stands outside the section, and cancelling it leaves the
  // panel open with its input unchanged.
  const [isAsking, setAsking] = useState(false);
  /** Right after renaming the way back stands above the closed panel, later only inside it. */
  const [isFresh, setFresh] = useState(false);
  // May be emptied by the user; the usual prefix is then just the placeholder, and the empty text
  // goes into preview and renaming as it is.
  const [prefix, setPrefix] = useState(usualPrefix);
  // Kept as a whole number of at least 0 by the field's handler: "2.7" becomes 2, "-5" becomes 0,
  // and an emptied field gives 0 rather than NaN.
  const [start, setStart] = useState(1);
  const [hasZeros, setZeros] = useState(false);
  const count = points.length;
  // Depends on start as well as count, since both decide how many digits the highest number has. 0
  // stands for no padding.
  const padding = hasZeros ? computeNamePadding(start, count) : 0;
  const preview = formatRenamePreview(prefix, start, padding, count);
  // One element for two places that exclude each other: above the section while it is closed,
  // inside it while it is open. So the notice never shows twice.
  const wayBack = <FieldNames points={points} onChange={onChange} />;

  return (
    <>
      {isFresh && !isOpen && wayBack}
      <section className={styles.panel}>
        <button type="button" className={styles.head} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          <Icon name="edit" size={22} />
          <span>
            <strong>Renomear automático</strong>
            <small>
              {count === 1 ? 'Renomeia o ponto' : `Renomeia os ${countOf(count, 'ponto')} em sequência`}
            </small>
          </span>
          <ChevronDown size={22} aria-hidden="true" />
        </button>
        {isOpen && (
          <div className={styles.content}>
            {wayBack}
            <div className={styles.pair}>
              <TextField
                label="Prefixo"
                value={prefix}
                onChange={setPrefix}
                placeholder={usualPrefix}
                autoComplete="off"
              />
              <TextField
                label="Início"
                type="number"
                inputMode="numeric"
                min={0}
                value={String(start)}
                onChange={(text) => setStart(Math.max(0, Math.trunc(Number(text)) || 0))}
              />
            </div>
            <CheckField label="Zeros à esquerda (01, 02…)" checked={hasZeros} onChange={setZeros} />
            <p className={styles.preview}>
              <span>Prévia</span> {preview}
            </p>
            <Button block onClick={() => setAsking(true)}>
              Aplicar a todos
            </Button>
          </div>
        )}
      </section>
      {isAsking && (
        <RenameQuestion
          points={points}
          preview={preview}
          onCancel={() => setAsking(false)}
          onRename={() => {
            // Takes the same prefix, start and padding as the preview, so the list gets the names
            // that the question announced.
            onChange(renamePointsSequentially(points, { prefix, start, padding }));
            setAsking(false);
            // The notice above the panel needs both isFresh and a closed panel, so closing here is
            // what brings the undo into view at once.
            setOpen(false);
            setFresh(true);
          }}
        />
      )}
    </>
  );
}

/** The way back to the names that the list had before. */
function FieldNames({ points, onChange }: AutoRenamePanelProps) {
  // A point without a field name yields an empty array, which flatMap drops, so the list holds
  // former names only and may be shorter than points.
  const names = points.flatMap(({ fieldName }) => fieldName ?? []);
  // No field name on any point means there is nothing to undo, and the notice stays away.
  if (names.length === 0) return null;
  // Restores from the points of the current render, so other changes made to the list since the
  // renaming are part of what is passed on.
  return (
    <ActionNotice action="Desfazer" onAction={() => onChange(restoreFieldNames(points))}>
      Nomes trocados em sequência. Antes: {listFirst(names, namedPoints)}
    </ActionNotice>
  );
}

interface RenameQuestionProps {
  points: readonly SurveyPoint[];
  preview: string;
  onCancel: () => void;
  onRename: () => void;
}

/**
 * Changes nothing itself: closing the dialog counts as cancelling, and the caller does the
 * renaming. The names shown are the present ones, at most three of them by namedPoints, while the
 * title counts all points.
 */
function RenameQuestion({ points, preview, onCancel, onRename }: RenameQuestionProps) {
  const names = points.map(({ name }) => name);
  return (
    <Dialog
      title={`Renomear ${countOf(points.length, 'ponto')}?`}
      onClose={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancelar</Button>
          <Button variant="primary" onClick={onRename}>
            Renomear
          </Button>
        </>
      }
    >
      <p className={styles.question}>
        {listFirst(names, namedPoints)} {names.length === 1 ? 'passa' : 'passam'} a {preview}. Os nomes de
        campo ficam guardados: “Desfazer”, aqui mesmo, os traz de volta.
      </p>
    </Dialog>
  );
}
