/*
 * Shows the stored projects as cards and lets the user open, rename, delete or sync them. The list
 * lives in useSavedProjects, which reads it from the store at once after an action here and a
 * moment later after changes announced by the store. Opening reads the whole project first and
 * hands it to the caller; renames and deletions go to the store, then the list is reloaded and the
 * caller told. Optional callbacks decide which parts of the screen appear.
 */
import { useEffect, useState } from 'react';
import { countOf } from '../../../core/format/format';
import { onProjectsChanged as followProjects } from '../../../project/projectChanges';
import { listProjectHeads, renameProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/drawing/icons';
import { useTimer } from '../../../ui/hooks/useTimer';
import { SpokenOnly } from '../../../ui/SpokenOnly';
import { WindowedList } from '../../../ui/WindowedList';
import { WizardScreen } from '../../../ui/WizardScreen';
import styles from './OpenProjectScreen.module.css';
import { readProject } from './openSaved';
import { ProjectCard, shortDateTime } from './ProjectCard';
import { useProjectDeletion } from './useProjectDeletion';

/**
 * The estimate WindowedList gets for each card, whatever the card holds; nothing here sets a card
 * to this height.
 */
const cardHeightPx = 150;

/**
 * A missing optional callback hides its button; without onSync the whole sync bar is left out, and
 * syncing, lastSyncAt and syncMessage with it.
 */
interface OpenProjectScreenProps {
  onOpen: (project: SavedProject) => void;
  onBack: () => void;
  /** Given when a project is chosen for a stakeout of its corners: opens the map for other targets. */
  onOtherPlace?: () => void;
  onExample?: () => void;
  onImport?: () => void;
  /** Settles when the sync is done. */
  onSync?: () => Promise<unknown> | undefined;
  /**
   * Called after a rename or deletion made here, not after changes that the store announces. The
   * import of the same name is called followProjects in this file to keep the two apart.
   */
  onProjectsChanged?: () => void;
  syncing?: boolean;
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
  // A single id, so at most one card shows its name field.
  const [renamingId, setRenamingId] = useState<string>();
  // Reloads without waiting for the timer, so the user's own change shows at once.
  const noteChange = () => {
    reload();
    onProjectsChanged?.();
  };
  const { armedId, disarm, press } = useProjectDeletion(noteChange);

  const open = async (id: string) => {
    // When no project comes back, nothing is opened and the list stays.
    const project = await readProject(id);
    if (project) onOpen(project);
  };
  const sync = async () => {
    // Without a promise to wait for, the list is read again right away; a rejected one skips the
    // reload.
    await onSync?.();
    reload();
  };
  const endRename = () => setRenamingId(undefined);
  // The field closes before the name is checked, so a blank such as '   ' ends the renaming and
  // leaves the old name, with no write and no notice to the caller.
  const saveName = (id: string, name: string) => {
    endRename();
    if (!name.trim()) return;
    renameProject(id, name);
    noteChange();
  };

  return (
    <WizardScreen {...(onOtherPlace ? stakeoutHeading : listHeading(projects.length))} onBack={onBack}>
      {onOtherPlace && (
        <Button block icon={<Icon name="satellite" size={18} />} onClick={onOtherPlace}>
          Outro ponto, direto no mapa
        </Button>
      )}
      {onSync && <SyncBar {...{ syncing, lastSyncAt, syncMessage }} onSync={sync} />}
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
                  setRenamingId(project.id);
                  // A deletion waiting for its second tap is called off, so it can't be confirmed
                  // by a tap meant for the renaming.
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

/** A sync may change a thousand projects one by one: the list is read again when they pause, not after each. */
const listDelayMs = 100;
/**
 * Limits how long steady changes can put off the reading. With one every 50 ms there is never a
 * pause of 100 ms, and the list would otherwise stand still until the sync ended.
 */
const longestListDelayMs = 600;

function useSavedProjects() {
  // Passed as a function, not called: React runs it for the first render only, instead of reading
  // the store on each one.
  const [projects, setProjects] = useState(listProjectHeads);
  const reload = () => setProjects(listProjectHeads());
  const timer = useTimer(listDelayMs, longestListDelayMs);
  // What followProjects returns goes back to React as the cleanup, which ends the following when
  // the screen closes.
  useEffect(() => followProjects(() => timer.start(() => setProjects(listProjectHeads()))), [timer]);
  return { projects, reload };
}

const stakeoutHeading = {
  title: 'Locação (GPS)',
  subtitle: 'Escolha o projeto: no mapa, toque no canto aonde quer chegar.',
};

/**
 * Zero has its own text; otherwise countOf picks the form, giving '1 projeto salvo' and '2
 * projetos salvos'.
 */
const listHeading = (count: number) => ({
  title: 'Abrir projeto salvo',
  subtitle: (
    <>
      {count === 0
        ? 'Seus projetos são salvos automaticamente'
        : countOf(count, 'projeto salvo', 'projetos salvos')}
      <br />
      Acesse seus projetos neste aparelho e na sua conta.
    </>
  ),
});

interface SyncBarProps extends Pick<OpenProjectScreenProps, 'syncing' | 'lastSyncAt' | 'syncMessage'> {
  onSync: () => void;
}

/**
 * The button is disabled during a sync, so it can't ask for a second one. The status paragraph
 * stays in the page even without a message, because screen readers announce changes more reliably
 * in a live region that already exists.
 */
function SyncBar({ syncing, lastSyncAt, syncMessage, onSync }: SyncBarProps) {
  return (
    <div className={styles.sync}>
      <Button icon={<Icon name="layers" size={18} />} onClick={onSync} disabled={syncing}>
        {syncing ? 'Sincronizando…' : 'Sincronizar agora'}
        <SpokenOnly>Sincronizar projetos</SpokenOnly>
      </Button>
      {lastSyncAt !== undefined && <span>Última: {shortDateTime.format(lastSyncAt)}</span>}
      <p role="status">{syncMessage}</p>
    </div>
  );
}

/**
 * Takes the place of the list while the store is empty. With neither callback given, only the
 * explanation is shown.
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
