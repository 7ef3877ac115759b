import { addBreadcrumb, logClientError } from '../logs/errorLog';
import { failureText } from '../logs/failureText';
import { isFromHomeScreen, isNativeApp } from '../native';
import { shareFile } from './shareSheet';

export interface FileDelivery {
  /** Name as the user will see it, extension included. */
  filename: string;
  mimeType: string;
  data: Blob | string | Uint8Array;
}

export type DeliveryResult =
  | {
      ok: true;
      method: 'native-share' | 'web-download';
      /** Address of the written file; only in the phone shell. */
      uri?: string;
      canceled?: undefined;
    }
  /** `canceled` when the user closed the share sheet, which is no failure. */
  | { ok: false; canceled?: true; error: string };

/** Some phones fetch the file only after the click was answered: its address has to outlive that. */
const downloadAddressLifeMs = 60_000;

const canceledShare: DeliveryResult = { ok: false, canceled: true, error: 'Compartilhamento cancelado' };

/** Hands a finished file to the user: the phone's share sheet, or a download in a browser. Never throws. */
export async function deliverFile(file: FileDelivery): Promise<DeliveryResult> {
  const extension = /\.[a-z0-9]+$/i.exec(file.filename)?.[0].toLowerCase() ?? '';
  addBreadcrumb(`deliver:*${extension}`);
  const result = isNativeApp() ? await shareFileNative(file) : await handOverInBrowser(file);
  if (!result.ok && !result.canceled) {
    logClientError(`deliverFile falhou (*${extension}): ${result.error}`);
  }
  return result;
}

async function shareFileNative({ filename, mimeType, data }: FileDelivery): Promise<DeliveryResult> {
  try {
    const [{ Directory, Filesystem }, { Share }] = await Promise.all([
      import('@capacitor/filesystem'),
      import('@capacitor/share'),
    ]);
    const place = { path: filename, directory: Directory.Cache };
    await Filesystem.writeFile({ ...place, data: await blobToBase64(toBlob(data, mimeType)) });
    const { uri } = await Filesystem.getUri(place);
    try {
      await Share.share({ title: filename, files: [uri] });
    } catch (failure) {
      // The share sheet tells it by nothing but this word.
      if (!/cancel/i.test(failureText(failure))) throw failure;
      return canceledShare;
    }
    return { ok: true, method: 'native-share', uri };
  } catch (failure) {
    return { ok: false, error: failureText(failure) };
  }
}

/** From an iPhone's home screen a download would lay the file over the program, with no way back. */
async function handOverInBrowser(delivery: FileDelivery): Promise<DeliveryResult> {
  if (!isFromHomeScreen()) return downloadFileInBrowser(delivery);
  try {
    const blob = toBlob(delivery.data, delivery.mimeType);
    const file = new File([blob], delivery.filename, { type: blob.type });
    if (!navigator.canShare?.({ files: [file] })) return downloadFileInBrowser(delivery);
    return (await shareFile(file)) ? { ok: true, method: 'native-share' } : canceledShare;
  } catch (failure) {
    return { ok: false, error: failureText(failure) };
  }
}

function downloadFileInBrowser({ filename, mimeType, data }: FileDelivery): DeliveryResult {
  if (typeof document === 'undefined') return { ok: false, error: 'document indisponível' };
  try {
    const address = URL.createObjectURL(toBlob(data, mimeType));
    setTimeout(() => URL.revokeObjectURL(address), downloadAddressLifeMs);
    const link = document.createElement('a');
    link.href = address;
    link.download = filename;
    document.body.append(link);
    link.click();
    link.remove();
    return { ok: true, method: 'web-download' };
  } catch (failure) {
    return { ok: false, error: failureText(failure) };
  }
}

export function toBlob(data: Blob | string | Uint8Array, mimeType: string): Blob {
  if (data instanceof Blob) return data;
  if (typeof data === 'string') {
    const type = mimeType.includes('charset=') ? mimeType : `${mimeType};charset=utf-8`;
    return new Blob([data], { type });
  }
  return new Blob([data as Uint8Array<ArrayBuffer>], { type: mimeType });
}

export async function blobToBase64(blob: Blob): Promise<string> {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  // A multiple of three, so that the pieces join without padding; more arguments would overflow the stack.
  const sliceLength = 32_766;
  let text = '';
  for (let start = 0; start < bytes.length; start += sliceLength) {
    const slice = bytes.subarray(start, start + sliceLength);
    text += btoa(String.fromCharCode.apply(null, slice as unknown as number[]));
  }
  return text;
}
