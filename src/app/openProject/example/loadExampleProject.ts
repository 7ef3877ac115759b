import { recordToolUsage } from '../../../platform/logs/usageLog';
import { type App, notify } from '../../appState';
import { unreachableScreen } from '../../shell/LazyScreen';

/** Opens the finished example; it is loaded when somebody asks for it. */
export async function loadExampleProject(app: App) {
  // A second tap while the first one's example is still loading.
  if (app.latest().isOpening) return;
  recordToolUsage('home', 'load_example', 'open', { label: 'Ver exemplo pronto' });
  const { step } = app.latest();
  app.update((state) => ({ ...state, isOpening: true }));
  try {
    const example = await import('./exampleProject');
    const presetSat = await example.loadExampleSatelliteSnapshot();
    // The user may have gone to another screen meanwhile.
    if (app.latest().step === step) example.openExample(app, presetSat);
  } catch {
    notify(app, unreachableScreen());
  } finally {
    app.update((state) => ({ ...state, isOpening: false }));
  }
}
