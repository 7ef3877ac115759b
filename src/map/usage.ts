import { recordToolUsage } from '../platform/logs/usageLog';
import type { Surface } from '../surface/surface';

/** Notes that a tool of the map was used. */
export function recordMapUsage(
  toolId: string,
  action: string,
  label: string,
  metadata?: Record<string, unknown>,
): void {
  recordToolUsage('satellite', toolId, action, { label, metadata });
}

/** Notes that a layer was switched on or off, and from how near. */
export function recordLayerSwitch(
  { toolId, label, isOn }: { toolId: string; label: string; isOn: boolean },
  surface: Surface,
): void {
  recordMapUsage(toolId, isOn ? 'enable' : 'disable', label, { zoom: surface.latest().zoom });
}
