/*
 * Draws up to three independent warnings above the screen, straight from the account, the open
 * project and the state of its storage. It keeps no state, so each one goes as soon as its
 * condition does.
 */
import { settings } from '../../platform/settings';
import type { StepProps } from '../stepProps';
import styles from './LossWarnings.module.css';

/**
 * The keys are the values of photoKeeping other than 'kept', by which the sentence is looked up
 * below.
 */
const photoWarnings = {
  refused:
    'A memória do aparelho está cheia: as fotos deste projeto serão perdidas ao fechar o aplicativo. Gere o relatório fotográfico antes ou libere espaço.',
  'not loaded':
    'O aplicativo ainda não está completo neste aparelho: as fotos deste projeto serão perdidas se ele for fechado. Deixe-o aberto até haver internet.',
};

/** What the user may lose: the use of the account, or what the full device can't store. */
export function LossWarnings({
  app,
  account,
  persistence,
}: Pick<StepProps, 'app' | 'account' | 'persistence'>) {
  // The warning about saving needs an open project and the one about photos at least one photo.
  // The blocked warning reads the account's own barrier, so it also shows while a recording keeps
  // the map open.
  const { project, photos } = app.value;
  return (
    <>
      {account.barrier === 'blocked' && (
        <div className={styles.blocked} role="alert">
          ⚠️ Sua conta está bloqueada — recursos indisponíveis. Contato: {settings.supportEmail}
        </div>
      )}
      {persistence.autoSave.isSaveRefused && project.meta && (
        <div className={styles.unsaved} role="alert">
          A memória do aparelho está cheia: este projeto não está sendo salvo. Exporte os documentos antes de
          sair e depois exclua projetos antigos.
        </div>
      )}
      {persistence.photoKeeping !== 'kept' && photos.size > 0 && (
        <div className={styles.unsaved} role="alert">
          {photoWarnings[persistence.photoKeeping]}
        </div>
      )}
    </>
  );
}
