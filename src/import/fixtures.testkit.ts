const addresses = import.meta.glob<string>('./fixtures/*', { query: '?url', import: 'default', eager: true });

/**
 * Test support: the bytes of a file in `fixtures/`. HTML files end in ".fixture" there, because the test server
 * rewrites pages.
 */
export async function readFixture(name: string): Promise<Uint8Array<ArrayBuffer>> {
  const address = addresses[`./fixtures/${name}`];
  if (!address) throw new Error(`No fixture named ${name}`);
  return new Uint8Array(await (await fetch(address)).arrayBuffer());
}

/** The same as a file that a user picked. */
export async function pickFixture(name: string, pickedName = name): Promise<File> {
  return new File([await readFixture(name)], pickedName);
}
