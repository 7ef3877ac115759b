/** Long enough for a slow phone connection; every document can be made without a picture. */
export const pictureWaitMs = 45_000;

/** The picture, or null when none comes in time: a nearly dead connection must not hold a document up. */
export async function waitForPicture<Picture>(picture: Promise<Picture | null>): Promise<Picture | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), pictureWaitMs);
  });
  try {
    return await Promise.race([picture, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}
