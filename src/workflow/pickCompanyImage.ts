import { readFileAsDataUrl } from '../platform/pictures/browserPictures';
import { pickImageFile } from '../platform/pictures/photos';
import { getUserScope } from '../platform/store/userScope';

/**
 * The image that the user chooses, as a data URL. Null when none is chosen, when it can't be read, or when
 * another account has signed in before it was ready.
 */
export async function pickCompanyImage(
  accept: string,
  prepare?: (dataUrl: string) => Promise<string | null>,
): Promise<string | null> {
  const scope = getUserScope();
  const file = await pickImageFile(accept);
  const read = file && (await readFileAsDataUrl(file));
  const image = read && prepare ? await prepare(read) : read;
  return getUserScope() === scope ? image : null;
}
