import type { PublicFeature } from '../core/publicFeature';

/** What the user is busy with. The foot of the map belongs to it, and controls that don't serve it are away. */
export type MapWork = 'plan' | 'pictures' | 'review' | 'division' | 'ground';

/** What is open on the map, as its groups tell it. */
interface OpenThings {
  plan: { isAdjusted: boolean };
  imagery: { isOpen: boolean };
  survey: { feature?: PublicFeature };
  division: { panel?: unknown };
  mode: { areToolsHidden: boolean };
}

export interface ControlsArrangement {
  work: MapWork;
  /** The property under review: its name and the tools stand in one line, in place of the way out and the search. */
  reviewed?: PublicFeature;
  hasToolRow: boolean;
  /** The tools for the ground itself are there: the user hasn't hidden them and is busy with nothing else. */
  isGroundFree: boolean;
  /** The timeline of old pictures or the review of a property is open, maybe under something else. */
  isAboutYears: boolean;
}

/** Decides which of the map's controls are there. */
export function arrangeControls(open: OpenThings): ControlsArrangement {
  const work = findWork(open);
  const reviewed = open.survey.feature;
  const { areToolsHidden } = open.mode;
  return {
    work,
    reviewed,
    hasToolRow: reviewed !== undefined || (!areToolsHidden && work !== 'plan'),
    isGroundFree: work === 'ground' && !areToolsHidden,
    isAboutYears: open.imagery.isOpen || reviewed !== undefined,
  };
}

/** Of several that are open the first one is shown; the others wait under it. */
function findWork({ plan, imagery, survey, division }: OpenThings): MapWork {
  if (plan.isAdjusted) return 'plan';
  if (imagery.isOpen) return 'pictures';
  if (survey.feature) return 'review';
  return division.panel ? 'division' : 'ground';
}
