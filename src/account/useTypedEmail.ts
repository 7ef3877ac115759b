import { useEffect, useState } from 'react';

/** Typed on one of the screens around the sign-in; the next one goes on with it. */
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
