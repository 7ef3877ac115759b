/*
 * Shows the user's account: who is signed in, shortcuts, the profile, the deletion request and the
 * legal links. The one thing the screen remembers itself is whether the deletion sheet is open;
 * profile and e-mail come in as props, and what the user does goes out through the callbacks.
 * Saving is passed straight to ProfileCard. DeletionSheet gets the profile as it was handed in, so
 * unsaved edits don't get into its mail.
 */
import { type ReactNode, useState } from 'react';
import { formatTextOrDash } from '../../core/format/formatText';
import { appVersion } from '../../platform/settings';
import { BackButton } from '../../ui/BackButton';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { Icon, IconFrame } from '../../ui/drawing/icons';
import { MobileFrame } from '../../ui/MobileFrame';
import type { AuthResult } from '../authResult';
import { accountDeletionPolicyUrl, privacyPolicyUrl } from '../legalPages';
import { authBackground } from '../signIn/AuthScreenLayout';
import styles from './AccountScreen.module.css';
import { DeletionSheet } from './DeletionSheet';
import { ProfileCard } from './ProfileCard';
import type { UserProfile } from './userProfile';

interface AccountScreenProps {
  /**
   * Without an e-mail the deletion mail says that none was given, and the initials rest on the
   * name alone.
   */
  user: { email: string | null };
  profile: UserProfile;
  onSaveProfile: (profile: UserProfile) => Promise<AuthResult>;
  onSignOut: () => void;
  /**
   * Serves both the back button and the tile for the package, which merely leaves this screen.
   */
  onBack: () => void;
  onSupport: () => void;
  /** Given to administrators only. */
  onOpenAdmin?: () => void;
}

export function AccountScreen({
  user,
  profile,
  onSaveProfile,
  onSignOut,
  onBack,
  onSupport,
  onOpenAdmin,
}: AccountScreenProps) {
  // The sheet is mounted only while this is true, so it is built anew with the current profile
  // each time it opens.
  const [isDeletionOpen, setDeletionOpen] = useState(false);
  return (
    <MobileFrame>
      <main className={styles.screen} style={{ background: authBackground }}>
        <BackButton onClick={onBack}>Voltar ao app</BackButton>

        <header>
          <p className={styles.overline}>Seu espaço Velunor</p>
          <div className={styles.person}>
            <div className={styles.avatar} aria-hidden="true">
              {profileInitials(profile.name, user.email)}
            </div>
            <div>
              <h1 className={styles.name}>{profile.name || 'Bem-vindo'}</h1>
              <p className={styles.soft}>{formatTextOrDash(user.email)}</p>
            </div>
          </div>
          <p className={styles.soft}>Mantenha seu perfil em dia: ele identifica você no Velunor.</p>
        </header>

        <div className={styles.cloud}>
          <Icon name="folder-doc" />
          <div>
            <p className={styles.overline}>Projetos na nuvem</p>
            <p className={styles.soft}>
              Seus projetos são copiados para a sua conta. Fotos, trilhas e desenhos do CAD ficam só no
              aparelho.
            </p>
          </div>
        </div>

        <h2 className={styles.heading}>Ações rápidas</h2>
        <div className={styles.tiles}>
          <AccountActionTile
            icon={<Icon name="folder-doc" size={20} />}
            label="Gerar pacote"
            sub="Voltar ao projeto"
            onClick={onBack}
          />
          <AccountActionTile
            icon={<Icon name="shield-search" size={20} />}
            label="Suporte"
            sub="Contato e ajuda"
            onClick={onSupport}
          />
          <AccountActionTile
            icon={<SignOutIcon />}
            label="Sair da conta"
            sub="Encerrar sessão"
            variant="danger"
            onClick={onSignOut}
          />
          {onOpenAdmin && (
            <AccountActionTile
              icon={<Icon name="lock" size={20} />}
              label="Painel administrativo"
              sub="Contas dos usuários, uso e erros"
              variant="accent"
              onClick={onOpenAdmin}
            />
          )}
        </div>

        <ProfileCard email={user.email} profile={profile} onSave={onSaveProfile} />

        <Card title="Exclusão de conta">
          <p className={styles.soft}>
            Você pode solicitar a exclusão da sua conta Velunor e dos dados associados. Alguns dados podem ser
            retidos quando necessário por obrigação legal ou fiscal, para segurança e prevenção a fraudes ou
            para o exercício regular de direitos.
          </p>
          <Button onClick={() => setDeletionOpen(true)}>Solicitar exclusão de conta</Button>
        </Card>

        <footer className={styles.legal}>
          <p>Velunor Engenharia · v{appVersion}</p>
          <p>
            <a href={privacyPolicyUrl} target="_blank" rel="noopener noreferrer">
              Política de Privacidade
            </a>{' '}
            ·{' '}
            <a href={accountDeletionPolicyUrl} target="_blank" rel="noopener noreferrer">
              Exclusão de conta
            </a>
          </p>
        </footer>
      </main>
      {isDeletionOpen && (
        <DeletionSheet email={user.email} profile={profile} onClose={() => setDeletionOpen(false)} />
      )}
    </MobileFrame>
  );
}

/** A door frame with an arrow leaving it. */
export function SignOutIcon() {
  // The frame is open on the right, where the arrow's shaft runs out from x 9.5 to 20.5; its head
  // reaches back to 16 above and below.
  return (
    <IconFrame size={18} strokeWidth={1.8}>
      <path d="M10 3.5H5.5a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2H10M9.5 12h11m-4.5-4.5 4.5 4.5-4.5 4.5" />
    </IconFrame>
  );
}

interface AccountActionTileProps {
  icon: ReactNode;
  label: string;
  sub?: string;
  onClick: () => void;
  /**
   * Also the key of a class in the style sheet, so a new variant needs a class of that name there.
   */
  variant?: 'default' | 'accent' | 'danger';
}

export function AccountActionTile({
  icon,
  label,
  sub,
  onClick,
  variant = 'default',
}: AccountActionTileProps) {
  return (
    <button type="button" className={`${styles.tile} ${styles[variant]}`} onClick={onClick}>
      <span className={styles.icon}>{icon}</span>
      <strong>{label}</strong>
      {sub && <span className={styles.sub}>{sub}</span>}
    </button>
  );
}

/** Up to two initials for the avatar, from the name or else the e-mail. */
export function profileInitials(name: string, email: string | null | undefined): string {
  const [first = '', second = ''] = (name.trim() || email || '').split(/[\s@.]+/).filter(Boolean);
  // Spreading a string splits it by code points, so a character that takes two UTF-16 units isn't
  // cut in half, as part[0] would do.
  const initials = [first, second].map((part) => [...part][0] ?? '').join('');
  // The examples above end as AL, MD and AX; VL is left for when neither name nor e-mail yields a
  // character.
  return initials.toUpperCase() || 'VL';
}
