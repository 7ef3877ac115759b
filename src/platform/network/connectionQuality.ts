interface NetworkInformation extends EventTarget {
  saveData?: boolean;
  effectiveType?: string;
}

const connection = () =>
  typeof navigator === 'undefined'
    ? undefined
    : (navigator as Navigator & { connection?: NetworkInformation }).connection;

/** Whether pictures may be loaded that perhaps nobody will look at: only where the line is known to bear it. */
export function canPreloadImagery(): boolean {
  const network = connection();
  return network !== undefined && !network.saveData && !/^(slow-)?2g$/.test(network.effectiveType ?? '');
}

export function subscribeConnection(onChange: () => void): () => void {
  const network = connection();
  network?.addEventListener?.('change', onChange);
  return () => network?.removeEventListener?.('change', onChange);
}
