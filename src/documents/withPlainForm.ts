type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/** The themed form of a document, or its plain one when the themed one fails or comes out empty. */
export async function withPlainForm(name: string, makeThemed: () => Bytes, makePlain: () => Bytes): Bytes {
  try {
    const bytes = await makeThemed();
    if (bytes.length > 0) return bytes;
  } catch (error) {
    console.error(`[premium] ${name} falhou, usando fallback antigo:`, error);
  }
  return makePlain();
}
