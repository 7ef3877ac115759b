/**
 * The table of screens. To add one, write a row here and a file `screens/<step>.tsx` that exports `Screen`. It takes
 * `StepProps`, hands the room's component its part of the state and says which step each button leads to. What one tool
 * leaves for another is in `app.value.tools`.
 */
const table = {
  home: { group: 'entry', hasSupport: true },
  academy: { group: 'entry' },
  'new-project': { group: 'entry', hasSupport: true },
  'manual-project': { group: 'entry' },
  'open-project': { group: 'entry', hasSupport: true },
  import: { group: 'entry', hasSupport: true, wizardLabel: 'Importar' },
  'satellite-draw': { group: 'tool', spokenHeading: 'Mapa e satélite', isOnlyHere: true },
  'cad-editor': { group: 'tool', isOnlyHere: true },
  parcels: { group: 'tool' },
  'points-list': { group: 'project', wizardLabel: 'Pontos' },
  'edit-vertices': { group: 'project' },
  'select-perimeter': { group: 'project', wizardLabel: 'Selecionar' },
  'order-vertices': { group: 'project', wizardLabel: 'Ordenar' },
  'property-info': { group: 'project', wizardLabel: 'Imóvel' },
  confrontantes: { group: 'project', wizardLabel: 'Confront.', needsPolygon: true },
  result: { group: 'project', wizardLabel: 'Resultado', title: 'Resultado', needsPolygon: true },
  diagnosis: { group: 'project', needsPolygon: true },
  'gnss-quality': { group: 'project' },
  'photo-report': { group: 'project', isOnlyHere: true },
  'delivery-package': { group: 'project', needsPolygon: true },
  export: { group: 'project', wizardLabel: 'Exportar', needsPolygon: true },
  login: { group: 'sign-in' },
  signup: { group: 'sign-in' },
  'forgot-password': { group: 'sign-in' },
  'reset-password': { group: 'sign-in' },
  onboarding: { group: 'sign-in' },
  account: { group: 'account', title: 'Minha conta' },
  'admin-devices': { group: 'account' },
} as const satisfies Record<string, StepFacts>;

interface StepFacts {
  /**
   * On the steps of the group `project` the open project is saved automatically. Those of `sign-in` are never covered
   * by the sign-in overlay or the screen of a blocked account.
   */
  group: 'entry' | 'tool' | 'project' | 'sign-in' | 'account';
  /** Its name in the wizard header. The steps that have one form the wizard, in the order of this table. */
  wizardLabel?: string;
  /** For a screen that has no heading to read. */
  spokenHeading?: string;
  /** In the page's title, where the screen's heading names something else. */
  title?: string;
  /** Open only to projects whose perimeter has three vertices or more. */
  needsPolygon?: boolean;
  /** Shows the support button. */
  hasSupport?: boolean;
  /** What is made there stays on the device, and no account brings it back. */
  isOnlyHere?: boolean;
}

export type AppStep = keyof typeof table;

export const steps: Readonly<Record<AppStep, StepFacts>> = table;

const listSteps = (has: (facts: StepFacts) => unknown) =>
  (Object.keys(table) as AppStep[]).filter((step) => has(steps[step]));

export const wizardStepIds = listSteps(({ wizardLabel }) => wizardLabel);
export const authSteps = listSteps(({ group }) => group === 'sign-in');
export const supportButtonSteps = listSteps(({ hasSupport }) => hasSupport);
export const projectSteps = listSteps(({ group }) => group === 'project');

/** Of two steps the one that comes later in the wizard; a step outside the wizard counts as earliest. */
export function laterStep(a: AppStep, b: AppStep): AppStep {
  return wizardStepIds.indexOf(a) >= wizardStepIds.indexOf(b) ? a : b;
}

/** The step a tap in the wizard header leads to: back along the road, and forward again as far as the user has been. */
export function wizardTarget(current: AppStep, target: AppStep, furthest = current): AppStep {
  const position = wizardStepIds.indexOf(target);
  return position >= 0 && position <= wizardStepIds.indexOf(laterStep(current, furthest)) ? target : current;
}

/** The furthest wizard step that a project's own data allow, also when it was filled in on another device. */
export function stepWithinReach(vertexCount: number, hasInfo: boolean): AppStep {
  if (vertexCount < 3) return 'points-list';
  return hasInfo ? 'result' : 'property-info';
}

export function hasVerticesFor(step: AppStep, vertexCount: number): boolean {
  return !steps[step].needsPolygon || vertexCount >= 3;
}

/** Where a saved project goes on: where it was left, or on its result when this version has no such screen for it. */
export function stepToReopen(saved: string, vertexCount: number): AppStep {
  const step = projectSteps.find((known) => known === saved) ?? 'result';
  return hasVerticesFor(step, vertexCount) ? step : 'points-list';
}
