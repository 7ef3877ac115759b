/*
 * Lists the projects stored on the device and lets the user open, rename, delete and sync them.
 * useSavedProjects holds the list and reads it again from the store: after a delay when the store
 * reports changes, at once when this screen has changed a project or finished a sync. The screen
 * remembers which card is being renamed, and useDeletion which one waits for a second press;
 * ProjectCard gets both as flags and reports presses through callbacks. The list works with
 * project heads, and the project itself is read when it is opened.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { countOf } from '../../core/format';
import { projectDisplayName, projectOriginLabel } from '../../project/projectNames';
import {
  deleteProject,
  onProjectsChanged as followProjects,
  listProjectHeads,
  renameProject,
} from '../../project/projectStore';
import type { ProjectHead } from '../../project/projectText';
import type { ProjectOrigin, ProjectSyncStatus, SavedProject } from '../../project/savedProject';
import { Button } from '../../ui/Button';
import { TextField } from '../../ui/Field';
import { useTimer } from '../../ui/hooks/useTimer';
import { Icon } from '../../ui/icons';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { WindowedList } from '../../ui/WindowedList';
import { WizardScreen } from '../../ui/WizardScreen';
import styles from './OpenProjectScreen.module.css';
import { readProject } from './readProject';

/**
 * An origin without an entry here gets the colour of import in ProjectButton.
 */
const projectOriginColors: Partial<Record<ProjectOrigin, string>> = {
  import: '#60a5fa',
  satellite: '#22d3ee',
  manual: '#c4b5fd',
  public: '#4ade80',
};

/**
 * Stands in when a project has no sync status, or one that syncStatusChips does not list.
 */
const onDeviceChip = { text: 'Neste aparelho', color: '#cbd5e1' };

const syncStatusChips: Partial<Record<ProjectSyncStatus, { text: string; color: string }>> = {
  synced: { text: 'Sincronizado', color: '#86efac' },
  pending: { text: 'Aguardando envio', color: '#fde68a' },
  syncing: { text: 'Sincronizando', color: '#93c5fd' },
  error: { text: 'Tentar novamente', color: '#fca5a5' },
  conflict: { text: 'Cópia preservada', color: '#d8b4fe' },
};

/** "Confirmar" appears under the finger that tapped "Excluir": the second half of a double tap confirms nothing. */
const doubleTapMs = 700;

/**
 * An estimate handed to WindowedList for each card, whatever the card's real height turns out to
 * be.
 */
const cardHeightPx = 150;

const shortDateTime = new Intl.DateTimeFormat('pt-BR', {
  day: '2-digit',
  month: '2-digit',
  year: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});

/** A sync may change a thousand projects one by one: the list is read again when they pause, not after each. */
const listDelayMs = 100;
/**
 * Limits the wait when changes come without a pause: one every 50 ms would otherwise keep putting
 * off a reading that waits for 100 ms of quiet.
 */
const longestListDelayMs = 600;

/**
 * The list is read during the first render, so it is there at once and no empty list flashes up.
 * After that there are two ways to renew it: the timer for changes the store reports, and reload
 * for those that the screen itself has made and must show immediately.
 */
function useSavedProjects() {
  const [projects, setProjects] = useState(listProjectHeads);
  const reload = () => setProjects(listProjectHeads());
  const timer = useTimer(listDelayMs, longestListDelayMs);
  // What followProjects returns is handed to React as the effect's cleanup, so it has to be the
  // function that ends the subscription.
  useEffect(() => followProjects(() => timer.start(() => setProjects(listProjectHeads()))), [timer]);
  return { projects, reload };
}

/** Deletes a project at the second press of its button. */
function useDeletion(onDeleted: () => void) {
  // One project at most is armed: a press on another card's button replaces the id and starts the
  // time anew.
  const [armed, setArmed] = useState<{ id: string; at: number }>();
  /** The place of the project that was just deleted: the keyboard's focus moves to the one that follows. */
  const deleted = useRef<{ body: Element; place: number }>(undefined);
  // Runs after every render, having no dependency list, and does nothing unless press has just
  // left a place in the ref. By then the list has been rendered without the deleted card, because
  // press asks for the reload in the same event. As a layout effect it moves the focus before the
  // browser paints.
  useLayoutEffect(() => {
    if (!deleted.current) return;
    const { body, place } = deleted.current;
    // Emptied before the focus moves, or each later render would pull the focus back here.
    deleted.current = undefined;
    const cards = listCards(body);
    // With three cards and the last one deleted, place is 2 and two cards remain, so index 1, the
    // new last card, is taken. With none left the index is -1, which finds nothing, and the first
    // button in the main element gets the focus instead.
    const next = cards[Math.min(place, cards.length - 1)] ?? body;
    next.querySelector('button')?.focus({ preventScroll: true });
  });
  return {
    /** The project whose button asks for the second press. */
    armedId: armed?.id,
    disarm: () => setArmed(undefined),
    press(id: string, button: Element) {
      // The first press, or one on a different card, arms and deletes nothing.
      if (armed?.id !== id) {
        setArmed({ id, at: performance.now() });
        return;
      }
      // A press that comes too early is ignored but leaves the project armed with its first time:
      // after a press at 0 ms, one at 300 ms does nothing and one at 800 ms deletes.
      if (performance.now() - armed.at < doubleTapMs) return;
      const body = button.closest('main')!;
      // The place must be taken before the project is deleted, while its card is still in the
      // page. It counts the cards that are rendered at the moment, not the projects in the list.
      deleted.current = { body, place: listCards(body).findIndex((card) => card.contains(button)) };
      deleteProject(id);
      setArmed(undefined);
      onDeleted();
    },
  };
}

interface OpenProjectScreenProps {
  onOpen: (project: SavedProject) => void;
  onBack: () => void;
  /**
   * Given when the user chooses a project in order to navigate to one of its corners: opens the map for other targets.
   */
  onOtherPlace?: () => void;
  /**
   * This and onImport are offered in the empty list only; a list with projects shows neither.
   */
  onExample?: () => void;
  onImport?: () => void;
  /** Settles when the sync is done. */
  onSync?: () => Promise<unknown> | undefined;
  /**
   * Called after a deletion and when the rename form is submitted, but not after a sync.
   */
  onProjectsChanged?: () => void;
  syncing?: boolean;
  /**
   * Milliseconds since the epoch, as the date formatter takes them; undefined hides the line.
   */
  lastSyncAt?: number;
  syncMessage?: string;
}

/** The projects saved on this device: open, rename, delete, bring in step with the account. */
export function OpenProjectScreen({
  onOpen,
  onBack,
  onOtherPlace,
  onExample,
  onImport,
  onSync,
  onProjectsChanged,
  syncing = false,
  lastSyncAt,
  syncMessage,
}: OpenProjectScreenProps) {
  const { projects, reload } = useSavedProjects();
  const [renamingId, setRenamingId] = useState<string>();
  const noteChange = () => {
    reload();
    onProjectsChanged?.();
  };
  const { armedId, disarm, press } = useDeletion(noteChange);

  const open = async (id: string) => {
    // When there is no project to be had for the id, the screen stays as it is.
    const project = await readProject(id);
    if (project) onOpen(project);
  };
  // The list is read again directly after the sync, without waiting for the delay that changes
  // reported by the store go through.
  const sync = async () => {
    await onSync?.();
    reload();
  };
  const endRename = () => setRenamingId(undefined);
  const saveName = (id: string, name: string) => {
    // A blank name closes the form and keeps the old name. Trimming serves the test alone: the
    // name is passed on as it was typed.
    if (name.trim()) renameProject(id, name);
    endRename();
    noteChange();
  };

  // The presence of onOtherPlace switches the whole screen to choosing a project for navigation:
  // title, subtitle and the extra button depend on it.
  return (
    <WizardScreen
      title={onOtherPlace ? 'Locação (GPS)' : 'Abrir projeto salvo'}
      subtitle={
        onOtherPlace ? (
          'Escolha o projeto: no mapa, toque no canto aonde quer chegar.'
        ) : (
          <>
            {countText(projects.length)}
            <br />
            Acesse seus projetos neste aparelho e na sua conta.
          </>
        )
      }
      onBack={onBack}
    >
      {onOtherPlace && (
        <Button block icon={<Icon name="satellite" size={18} />} onClick={onOtherPlace}>
          Outro ponto, direto no mapa
        </Button>
      )}
      {onSync && (
        <div className={styles.sync}>
          <Button icon={<Icon name="layers" size={18} />} onClick={sync} disabled={syncing}>
            {syncing ? 'Sincronizando…' : 'Sincronizar agora'}
            <SpokenOnly>Sincronizar projetos</SpokenOnly>
          </Button>
          {lastSyncAt !== undefined && <span>Última: {shortDateTime.format(lastSyncAt)}</span>}
          <p role="status">{syncMessage}</p>
        </div>
      )}
      {projects.length === 0 ? (
        <NoProjects onExample={onExample} onImport={onImport} />
      ) : (
        <div className={styles.list} role="list">
          <WindowedList
            items={projects}
            idOf={({ id }) => id}
            estimateHeight={() => cardHeightPx}
            renderItem={(project) => (
              <ProjectCard
                project={project}
                isRenamed={renamingId === project.id}
                isArmed={armedId === project.id}
                onOpen={() => open(project.id)}
                onRename={() => {
                  // Starting to rename takes back a first press on a delete button, so deleting
                  // needs two presses again afterwards.
                  setRenamingId(project.id);
                  disarm();
                }}
                onSaveName={(name) => saveName(project.id, name)}
                onCancelRename={endRename}
                onDelete={(button) => press(project.id, button)}
              />
            )}
          />
        </div>
      )}
    </WizardScreen>
  );
}

/**
 * Depends on the role that ProjectCard sets on its outer element: without it the focus after a
 * deletion would not find the next card.
 */
const listCards = (body: Element) => [...body.querySelectorAll('[role="listitem"]')];

function countText(count: number): string {
  if (count === 0) return 'Seus projetos são salvos automaticamente';
  return countOf(count, 'projeto salvo', 'projetos salvos');
}

/**
 * Also the text that the rename form starts with, so the user edits the name that is shown on the
 * card.
 */
function titleOf(project: ProjectHead): string {
  return projectDisplayName(project, project.snapshot.propertyInfo.nomeImovel);
}

/** A divided tract keeps the name of its project: the number of its lots tells the two apart. */
const describeOrigin = ({ subdivision, origin }: ProjectHead) =>
  subdivision ? `Dividida em ${countOf(subdivision.childIds.length, 'lote')}` : projectOriginLabel(origin);

interface ProjectCardProps {
  project: ProjectHead;
  /** Its name is being changed. */
  isRenamed: boolean;
  /** Its button for deleting was pressed once. */
  isArmed: boolean;
  onOpen: () => void;
  onRename: () => void;
  onSaveName: (name: string) => void;
  onCancelRename: () => void;
  /**
   * Gets the pressed button itself, from which useDeletion works out the card's place in the list.
   */
  onDelete: (button: Element) => void;
}

function ProjectCard({
  project,
  isRenamed,
  isArmed,
  onOpen,
  onRename,
  onSaveName,
  onCancelRename,
  onDelete,
}: ProjectCardProps) {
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

function ProjectButton({ project, onOpen }: { project: ProjectHead; onOpen: () => void }) {
  const title = titleOf(project);
  const originColor = projectOriginColors[project.origin] ?? projectOriginColors.import;
  // A missing status and a status without a chip both end up undefined here, and so lead to the
  // same fallback.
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
 * Used as a ref, so it runs when the form appears, and the null at its removal is passed over. It
 * stands outside the component to stay the same function: one made anew in each render would be
 * called again at each keystroke and select the text being typed.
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
  // Takes the title once, when the form appears. The draft lives here, so cancelling drops it
  // along with the form.
  const [name, setName] = useState(title);
  return (
    <form
      ref={selectField}
      className={styles.rename}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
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

/**
 * Each button appears only if the parent gave its callback; with neither, the explanation stands
 * alone.
 */
function NoProjects({ onExample, onImport }: Pick<OpenProjectScreenProps, 'onExample' | 'onImport'>) {
  return (
    <div className={styles.empty}>
      <Icon name="layers" size={32} />
      <h2>Nenhum projeto salvo ainda</h2>
      <p>
        Crie um projeto (importação, satélite ou manual) e ele aparece aqui automaticamente para você retomar
        quando quiser.
      </p>
      {onExample && (
        <Button variant="primary" block icon={<Icon name="map-polygon" size={18} />} onClick={onExample}>
          Ver um exemplo pronto
        </Button>
      )}
      {onImport && (
        <Button block icon={<Icon name="file-import" size={18} />} onClick={onImport}>
          Importar arquivo
        </Button>
      )}
    </div>
  );
}
