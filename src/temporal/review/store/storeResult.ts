/** What became of a review that was to be saved. */

const failureMessages = {
  'invalid-data': 'O levantamento contém dados inválidos e não foi salvo.',
  'storage-unavailable': 'O armazenamento deste aparelho não está disponível.',
  'store-corrupt': 'Os levantamentos salvos neste aparelho estão corrompidos; nada foi sobrescrito.',
  'quota-exceeded': 'O armazenamento deste aparelho está cheio. Exporte uma cópia antes de liberar espaço.',
  'write-failed': 'Não foi possível salvar o levantamento neste aparelho.',
} as const;

/**
 * Taken from the keys of `failureMessages`, so a new reason can't be added without the text that
 * `failure` looks up for it.
 */
export type FailureReason = keyof typeof failureMessages;

interface StoreChange {
  /** How many empty surveys were deleted. */
  prunedEmpty: number;
  overSoftLimit: boolean;
}

interface StoreSuccess extends StoreChange {
  ok: true;
  /** The store was written. */
  persisted: boolean;
  reason: 'saved' | 'empty-not-saved';
}

interface StoreFailure extends StoreChange {
  ok: false;
  persisted: false;
  reason: FailureReason;
  /** For the user. */
  message: string;
}

/**
 * Testing `ok` narrows the result to one of the two, and only a failure carries a `message`.
 */
export type TemporalStoreResult = StoreSuccess | StoreFailure;

export const failure = (reason: FailureReason, overSoftLimit = false): StoreFailure => ({
  ok: false,
  persisted: false,
  reason,
  prunedEmpty: 0,
  overSoftLimit,
  message: failureMessages[reason],
});

/**
 * `persisted` is derived, since an empty survey isn't saved but may still delete an empty entry,
 * which changes the store: `'empty-not-saved'` with `prunedEmpty` 1 gives true, with 0 false.
 */
export const success = (
  reason: StoreSuccess['reason'],
  overSoftLimit: boolean,
  prunedEmpty = 0,
): StoreSuccess => ({
  ok: true,
  persisted: reason === 'saved' || prunedEmpty > 0,
  reason,
  prunedEmpty,
  overSoftLimit,
});
