/** Whether a store refused something for want of room. Browsers name it differently. */
export function isFullStore(error: unknown): boolean {
  const { name, code } = (error ?? {}) as Partial<DOMException>;
  return name === 'QuotaExceededError' || name === 'NS_ERROR_DOM_QUOTA_REACHED' || code === 22;
}
