import type { AppStep } from '../project/records';

/** Steps that show the wizard header, in the order of the road. */
export const wizardStepIds = [
  'import',
  'points-list',
  'select-perimeter',
  'order-vertices',
  'property-info',
  'confrontantes',
  'result',
  'export',
] as const satisfies readonly AppStep[];

/** Never covered by the sign-in overlay or the blocked-account screen. */
export const authSteps: readonly AppStep[] = [
  'login',
  'signup',
  'forgot-password',
  'reset-password',
  'onboarding',
];

export const supportButtonSteps: readonly AppStep[] = ['home', 'import', 'new-project', 'open-project'];

/** Steps on which the open project is saved by itself. */
export const projectSteps: readonly AppStep[] = [
  'points-list',
  'select-perimeter',
  'order-vertices',
  'property-info',
  'confrontantes',
  'result',
  'diagnosis',
  'gnss-quality',
  'photo-report',
  'delivery-package',
  'export',
];

/** The step a tap in the wizard header leads to: only back along the road, never forward. */
export function wizardBackTarget(current: AppStep, target: AppStep): AppStep {
  const road: readonly AppStep[] = wizardStepIds;
  const position = road.indexOf(target);
  return position >= 0 && position < road.indexOf(current) ? target : current;
}
