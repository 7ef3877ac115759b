/**
 * The fewest characters of an account's first password, and of every later one. They stand apart from the rest of the
 * policy, which the first screen doesn't need.
 */
export const minPasswordLengths = { signUp: 6, change: 8 };
