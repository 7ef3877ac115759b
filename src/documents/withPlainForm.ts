type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/** The themed form of a document, or its plain one when the themed one fails or comes out empty. */
export async function withPlainForm(
  makeThemed: () => Bytes,
  makePlain: () => Bytes,
  reportFailure: (error: unknown) => void,
): Bytes {
  try {
    const bytes = await makeThemed();
    if (bytes.length > 0) return bytes;
  } catch (error) {
    reportFailure(error);
  }
  return makePlain();
}

export const complainOf = (name: string) => (error: unknown) =>
  console.error(`[premium] ${name} falhou, usando fallback antigo:`, error);
