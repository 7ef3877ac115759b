import { recordToolUsage } from '../platform/usageLog';

/** Notes that a tool of the map was used. */
export function recordMapUsage(
  toolId: string,
  action: string,
  label: string,
  metadata?: Record<string, unknown>,
): void {
  recordToolUsage('satellite', toolId, action, { label, metadata });
}
