/*
 * Draws a single saved project and hands presses on to its parent through callbacks; which card is
 * being renamed or waits for a second press comes in as props. While `isRenamed` is set, a form
 * takes the place of the large opening button, and both show the title from the same helper. The
 * only state kept here is the text being typed, which lives in the form and is gone once the form
 * closes.
 */
import { useState } from 'react';
import { countOf } from '../../../core/format/format';
import { projectDisplayName, projectOriginLabel } from '../../../project/projectNames';
import type { ProjectHead } from '../../../project/projectText';
import type { ProjectOrigin, ProjectSyncStatus } from '../../../project/savedProject';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/drawing/icons';
import { TextField } from '../../../ui/fields/Field';
import { SpokenOnly } from '../../../ui/SpokenOnly';
import styles from './ProjectCard.module.css';

const projectOriginColors: Partial<Record<ProjectOrigin, string>> = {
  import: '#60a5fa',
  satellite: '#22d3ee',
  manual: '#c4b5fd',
  public: '#4ade80',
};

/**
 * Stands in the chip's place for a project without a sync status, or with one that the table below
 * does not list.
 */
const onDeviceChip = { text: 'Neste aparelho', color: '#cbd5e1' };

const syncStatusChips: Partial<Record<ProjectSyncStatus, { text: string; color: string }>> = {
  synced: { text: 'Sincronizado', color: '#86efac' },
  pending: { text: 'Aguardando envio', color: '#fde68a' },
  syncing: { text: 'Sincronizando', color: '#93c5fd' },
  error: { text: 'Tentar novamente', color: '#fca5a5' },
  conflict: { text: 'Cópia preservada', color: '#d8b4fe' },
};

/**
 * Built once and reused, because constructing an Intl formatter costs far more than calling it. No
 * time zone is given, so dates appear in the device's own zone.
 */
export const shortDateTime = new Intl.DateTimeFormat('pt-BR', {
  day: '2-digit',
  month: '2-digit',
  year: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});

interface ProjectCardProps {
  project: ProjectHead;
  /** Its name is being changed. */
  isRenamed: boolean;
  /** Its button for deleting was pressed once. */
  isArmed: boolean;
  onOpen: () => void;
  onRename: () => void;
  /**
   * Receives the field's text as it stands, even when it is empty or equal to the old title.
   */
  onSaveName: (name: string) => void;
  onCancelRename: () => void;
  /**
   * Receives the pressed element so that the card's place in the list can be found from it, as
   * `press` in `useProjectDeletion` does with `closest('main')`.
   */
  onDelete: (button: Element) => void;
}

/** A saved project in the list: opens, renames or deletes it. */
export function ProjectCard({
  project,
  isRenamed,
  isArmed,
  onOpen,
  onRename,
  onSaveName,
  onCancelRename,
  onDelete,
}: ProjectCardProps) {
  // `useProjectDeletion` finds the cards by this `listitem` role. Without it, the focus could not
  // move to the following card after a deletion.
  return (
    <div className={styles.card} role="listitem">
      {isRenamed ? (
        <RenameForm title={titleOf(project)} onSave={onSaveName} onCancel={onCancelRename} />
      ) : (
        <ProjectButton project={project} onOpen={onOpen} />
      )}
      <div className={styles.actions}>
        <Button variant="quiet" icon={<Icon name="edit" size={18} />} disabled={isRenamed} onClick={onRename}>
          Renomear
        </Button>
        <Button
          variant={isArmed ? 'danger' : 'quiet'}
          icon={<Icon name="trash" size={18} />}
          onClick={({ currentTarget }) => onDelete(currentTarget)}
        >
          {isArmed ? 'Confirmar' : 'Excluir'}
        </Button>
      </div>
    </div>
  );
}

function titleOf(project: ProjectHead): string {
  return projectDisplayName(project, project.snapshot.propertyInfo.nomeImovel);
}

/** A divided tract keeps the name of its project: the number of its lots tells the two apart. */
const describeOrigin = ({ subdivision, origin }: ProjectHead) =>
  subdivision ? `Dividida em ${countOf(subdivision.childIds.length, 'lote')}` : projectOriginLabel(origin);

function ProjectButton({ project, onOpen }: { project: ProjectHead; onOpen: () => void }) {
  const title = titleOf(project);
  // An origin without a colour of its own is drawn like an import.
  const originColor = projectOriginColors[project.origin] ?? projectOriginColors.import;
  // A missing status and a status without an entry both come out nullish here, so either one falls
  // back to the on-device chip.
  const sync = (project.syncStatus && syncStatusChips[project.syncStatus]) ?? onDeviceChip;
  return (
    <button type="button" className={styles.open} onClick={onOpen}>
      <span className={styles.mark} style={{ color: originColor }}>
        <Icon name="map-polygon" size={24} />
      </span>
      <span className={styles.about}>
        <SpokenOnly>Abrir projeto</SpokenOnly>
        <strong>{title}</strong>
        <span className={styles.facts}>
          <span className={styles.chip} style={{ color: originColor }}>
            {describeOrigin(project)}
          </span>
          {/* A line may end with the dot, and never begins with it. */}
          <span>
            {countOf(project.pointCount, 'vértice')}
            {'\u00a0· '}
            {shortDateTime.format(project.updatedAt)}
          </span>
          <span className={styles.chip} style={{ color: sync.color }}>
            {sync.text}
          </span>
        </span>
      </span>
    </button>
  );
}

/**
 * Serves as the form's ref callback: React calls it with the form on mounting and with null on
 * unmounting. It stands outside the component to keep one identity; an inline function would run
 * again on each render and select the whole text after every keystroke.
 */
const selectField = (box: HTMLElement | null) => {
  const field = box?.querySelector('input');
  // Not every browser gives the focus to a field whose text is selected.
  field?.focus();
  field?.select();
};

interface RenameFormProps {
  title: string;
  onSave: (name: string) => void;
  onCancel: () => void;
}

function RenameForm({ title, onSave, onCancel }: RenameFormProps) {
  // `title` only seeds the state, so a title that changes while the form is open does not
  // overwrite what was typed.
  const [name, setName] = useState(title);
  return (
    <form
      ref={selectField}
      className={styles.rename}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a new page.
        event.preventDefault();
        onSave(name);
      }}
    >
      <TextField label="Nome do projeto" value={name} onChange={setName} enterKeyHint="done" />
      <div>
        <Button onClick={onCancel}>Cancelar</Button>
        <Button variant="primary" type="submit">
          Salvar nome
        </Button>
      </div>
    </form>
  );
}
