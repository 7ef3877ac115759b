export function failureText(error: unknown): string {
  // The phone's services may refuse with a record that is no error.
  return (error as Partial<Error> | null | undefined)?.message || String(error);
}

/** What the program itself says of a failure. The platform's own words, in English, tell the user nothing. */
export function tellFailure(error: unknown, otherwise: string): string {
  return error instanceof Error && error.name === 'Error' && error.message ? error.message : otherwise;
}
