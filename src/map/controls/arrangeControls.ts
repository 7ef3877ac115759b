import type { PublicFeature } from '../../core/earth/publicFeature';
import type { MapMode } from '../useMapMode';

/** What the user is busy with. The foot of the map belongs to it, and controls that don't serve it are away. */
export type MapWork = 'plan' | 'pictures' | 'review' | 'division' | 'ground';

/** What is open on the map, as its groups tell it. */
interface OpenThings {
  plan: { placing?: unknown };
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
  if (plan.placing) return 'plan';
  if (imagery.isOpen) return 'pictures';
  if (survey.feature) return 'review';
  return division.panel ? 'division' : 'ground';
}

/** What the footer depends on, as the map's groups tell it. */
interface FooterGround {
  mode: { current: MapMode; areToolsHidden: boolean };
  area: { vertices: readonly unknown[] };
  stakeout: { target?: unknown };
  features: { selected?: unknown };
}

interface FooterArrangement {
  /** The hint, and the buttons that say what a tap does. */
  hasModes: boolean;
  /** The line about the drawn area has its place, maybe still without words. */
  hasCaution: boolean;
  /** "Usar esta área" can be seen. */
  isAreaOffered: boolean;
}

/** Decides what of the map's footer is there while the foot belongs to the ground. */
export function arrangeFooter({ mode, area, stakeout, features }: FooterGround): FooterArrangement {
  const cornerCount = area.vertices.length;
  const isNavigating = mode.current === 'navigate';
  const isLed = isNavigating && (stakeout.target !== undefined || cornerCount < 3);
  return {
    // Navigating hides the tools, but the modes are the way out of it.
    hasModes: isNavigating || !mode.areToolsHidden,
    hasCaution: cornerCount > 0 || !mode.areToolsHidden,
    // The card of a parcel has a main button of its own.
    isAreaOffered: !isLed && features.selected === undefined,
  };
}
