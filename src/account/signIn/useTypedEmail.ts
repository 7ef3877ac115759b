import { useEffect, useState } from 'react';

/** The address typed on one sign-in screen, which the next one fills in. */
let typedEmail = '';

export function useTypedEmail(): [email: string, setEmail: (email: string) => void] {
  const [email, setEmail] = useState(typedEmail);
  useEffect(() => {
    typedEmail = email;
  }, [email]);
  return [email, setEmail];
}

/** Somebody has signed in: the next one to sign in may be somebody else. */
export function forgetTypedEmail(): void {
  typedEmail = '';
}
