/*
 * Shows the signed-in user's profile as rows of text, or as a form while a draft exists. The draft
 * alone decides between the two, so there is no separate editing flag. Each keystroke builds a new
 * profile object that goes up through `change` into both the state and the device's store, and a
 * stored draft therefore reopens the form when the card is mounted again. Saving sends that draft
 * through `onSave` and removes it only if nothing newer has been typed meanwhile.
 */
import { useState } from 'react';
import { formatTextOrDash } from '../../core/format/formatText';
import { Button } from '../../ui/Button';
import { bringIntoView } from '../../ui/bringIntoView';
import { Card } from '../../ui/Card';
import { TextField } from '../../ui/fields/Field';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { useStateEntry } from '../../ui/hooks/useStateEntry';
import type { AuthResult } from '../authResult';
import { useAuthRequest } from '../signIn/useAuthRequest';
import screen from './AccountScreen.module.css';
import styles from './ProfileCard.module.css';
import { keepProfileDraft, loadProfileDraft } from './saveUserProfile';
import { longestProfileText, type UserProfile } from './userProfile';

interface ProfileCardProps {
  /**
   * Selects the stored draft. With null the draft is kept under the key that ends in `local`.
   */
  email: string | null;
  profile: UserProfile;
  /**
   * The message of the answer is shown after a success and after a failure alike.
   */
  onSave: (profile: UserProfile) => Promise<AuthResult>;
}

export function ProfileCard({ email, profile, onSave }: ProfileCardProps) {
  /** The copy that is being edited, if any. What was typed before the screen was left is still in it. */
  const { value: draft, latest, update } = useLatestState(() => loadProfileDraft(email));
  const [message, setMessage] = useState('');
  const { isBusy, send, release } = useAuthRequest();

  // Leaves the message alone, unlike `edit`: a successful save closes the form through here, and
  // its confirmation has to stay visible.
  const change = (next: UserProfile | null) => {
    update(() => next);
    // Compares objects, not texts: pressing the edit button passes `profile` itself, which isn't
    // worth storing. The first keystroke makes a new object, and from then on the draft is stored,
    // even if the old text is typed again.
    keepProfileDraft(email, next === profile ? null : next);
  };
  const edit = (next: UserProfile | null) => {
    change(next);
    setMessage('');
  };
  const save = async (next: UserProfile) => {
    setMessage('');
    const result = await send(() => onSave(next));
    setMessage(result.message);
    // A successful `send` leaves the form busy. This card stays on the screen, so it has to end
    // that itself, or the next edit couldn't be saved.
    release();
    // Keeps the draft when more was typed while it was being saved, here or after the screen was left and opened again.
    const stored = loadProfileDraft(email) ?? next;
    // The identity check covers typing in this card; the stored text covers a card that was
    // mounted later and has its own state. If nothing is stored, as after saving an untouched
    // profile, `next` is compared with itself and passes.
    if (result.ok && latest() === next && JSON.stringify(stored) === JSON.stringify(next)) change(null);
  };

  return (
    <Card>
      <div className={styles.cardHead}>
        <h2 className={screen.heading}>Perfil profissional</h2>
        {!draft && (
          <button type="button" className={styles.edit} onClick={() => edit(profile)}>
            Editar perfil
          </button>
        )}
      </div>
      {message && (
        <p ref={bringIntoView} className={screen.soft} role="status">
          {message}
        </p>
      )}
      {draft ? (
        <ProfileForm
          draft={draft}
          onChange={change}
          isSaving={isBusy}
          onSave={() => save(draft)}
          onCancel={() => edit(null)}
        />
      ) : (
        <dl className={styles.rows}>
          <ProfileInfoRow label="Nome" value={profile.name} />
          <ProfileInfoRow label="Empresa" value={profile.company} />
          <ProfileInfoRow label="Função" value={profile.role} />
          <ProfileInfoRow label="Telefone" value={profile.phone} />
          <ProfileInfoRow label="Cidade/UF" value={[profile.city, profile.uf].filter(Boolean).join('/')} />
        </dl>
      )}
    </Card>
  );
}

interface ProfileFormProps {
  draft: UserProfile;
  onChange: (draft: UserProfile) => void;
  isSaving: boolean;
  onSave: () => void;
  onCancel: () => void;
}

function ProfileForm({ draft, onChange, isSaving, onSave, onCancel }: ProfileFormProps) {
  // The state goes through its own hook because the entry is normalized: ` goi` becomes `GO`. The
  // result is spread over the field in place of a plain value and handler.
  const stateEntry = useStateEntry(draft.uf, (uf) => onChange({ ...draft, uf }));
  return (
    <>
      <ProfileEditField label="Nome" value={draft.name} onChange={(name) => onChange({ ...draft, name })} />
      <ProfileEditField
        label="Empresa"
        value={draft.company}
        onChange={(company) => onChange({ ...draft, company })}
      />
      <ProfileEditField label="Função" value={draft.role} onChange={(role) => onChange({ ...draft, role })} />
      <ProfileEditField
        label="Telefone"
        value={draft.phone}
        onChange={(phone) => onChange({ ...draft, phone })}
      />
      <div className={styles.pair}>
        <ProfileEditField
          label="Cidade"
          value={draft.city}
          onChange={(city) => onChange({ ...draft, city })}
        />
        <ProfileEditField label="UF" width={72} {...stateEntry} />
      </div>
      <div className={styles.pair}>
        <Button onClick={onCancel}>Cancelar</Button>
        <Button variant="primary" disabled={isSaving} onClick={onSave}>
          {isSaving ? 'Salvando…' : 'Salvar'}
        </Button>
      </div>
    </>
  );
}

interface ProfileEditFieldProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
  onBlur?: () => void;
  width?: number;
}

export function ProfileEditField({ width, ...field }: ProfileEditFieldProps) {
  // Without a width the field shares the free space, and `minWidth: 0` lets it shrink below its
  // content's width, so a pair still fits a narrow screen.
  return (
    <div style={width === undefined ? { flex: 1, minWidth: 0 } : { flex: 'none', width }}>
      <TextField maxLength={longestProfileText} {...field} />
    </div>
  );
}

/**
 * The caller joins city and state beforehand: `Goiânia` and `GO` give `Goiânia/GO`, and if one is
 * empty the other stands without a slash.
 */
export function ProfileInfoRow({ label, value }: { label: string; value: string }) {
  return (
    <div className={styles.row}>
      <dt>{label}</dt>
      <dd>{formatTextOrDash(value)}</dd>
    </div>
  );
}
