/*
 * Collects role, company, place and phone of a new user. Each change updates the state and at once
 * hands the whole profile to keepProfileDraft, so what was typed isn't lost by skipping. Saving
 * goes through send of useAuthRequest, whose isBusy and error drive the button and the notice.
 */
import { useState } from 'react';
import { useStateEntry } from '../../ui/hooks/useStateEntry';
import type { AuthResult } from '../authResult';
import { AuthScreenLayout } from '../signIn/AuthScreenLayout';
import { AuthLink, AuthNotice, AuthPrimaryButton, AuthTextField } from '../signIn/authWidgets';
import { useAuthRequest } from '../signIn/useAuthRequest';
import styles from './OnboardingProfileScreen.module.css';
import { keepProfileDraft } from './saveUserProfile';
import type { UserProfile } from './userProfile';

interface OnboardingProfileScreenProps {
  email: string | null;
  initialProfile: UserProfile;
  onSave: (profile: UserProfile) => Promise<AuthResult>;
  onSkip: () => void;
}

/** Asks for the rest of the profile right after an account was created. */
export function OnboardingProfileScreen({
  email,
  initialProfile,
  onSave,
  onSkip,
}: OnboardingProfileScreenProps) {
  // initialProfile is read at the first render only; a later change of the prop doesn't reach the
  // fields.
  const [profile, setProfile] = useState(initialProfile);
  const { isBusy, error, send } = useAuthRequest();
  // Whoever skips, or is interrupted, finds it in the profile of the account.
  const change = (part: Partial<UserProfile>) => {
    // Fields that aren't asked for here, such as the name, are carried along, so onSave gets a
    // complete profile.
    const next = { ...profile, ...part };
    setProfile(next);
    // Takes next, because profile holds the old value until the next render.
    keepProfileDraft(email, next);
  };
  // The field for the state gets its props from this entry, and what is entered comes back through
  // change like the other fields.
  const stateEntry = useStateEntry(profile.uf, (uf) => change({ uf }));
  const save = async () => {
    const result = await onSave(profile);
    // The draft is given up only after a successful save; after a failure it stays, and the user
    // can try again or skip.
    if (result.ok) keepProfileDraft(email, null);
    return result;
  };
  return (
    <AuthScreenLayout
      title="Conte um pouco sobre você"
      subtitle="O nome da empresa sai nos seus documentos. Você pode pular e preencher depois."
      footer={<AuthLink onClick={onSkip}>Pular por enquanto</AuthLink>}
    >
      {error && <AuthNotice kind="error">{error}</AuthNotice>}
      <AuthTextField
        label="Função"
        name="role"
        placeholder="Ex.: Engenheiro Agrimensor"
        value={profile.role}
        onChange={(role) => change({ role })}
      />
      <AuthTextField
        label="Empresa"
        name="company"
        placeholder="Nome da empresa"
        value={profile.company}
        onChange={(company) => change({ company })}
      />
      <div className={styles.place}>
        <AuthTextField
          label="Cidade"
          name="city"
          placeholder="Cidade"
          value={profile.city}
          onChange={(city) => change({ city })}
        />
        <AuthTextField label="UF" name="uf" placeholder="GO" {...stateEntry} />
      </div>
      <AuthTextField
        label="Telefone (opcional)"
        type="tel"
        name="phone"
        autoComplete="tel"
        placeholder="(00) 00000-0000"
        value={profile.phone}
        onChange={(phone) => change({ phone })}
      />
      <AuthPrimaryButton disabled={isBusy} onClick={() => send(save)}>
        {isBusy ? 'Salvando…' : 'Continuar para o Velunor'}
      </AuthPrimaryButton>
    </AuthScreenLayout>
  );
}
