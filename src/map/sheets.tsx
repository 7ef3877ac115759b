import type { ComponentType, ReactNode } from 'react';
import { KeepDrawingDialog, LotSheet, PlanFormSheet } from './cad/CadSheets';
import { ReplaceAreaDialog } from './drawing/ReplaceAreaDialog';
import {
  CentreReadout,
  ElevationSheet,
  FieldQuestions,
  StakeoutSheet,
  SunSheet,
  UtmEntrySheet,
} from './field/FieldSheets';
import type { MapGroups, SheetProps } from './groups';
import { ImportChoiceSheet } from './import/ImportChoiceSheet';
import { BoundarySheet, PackagesSheet, SearchSheet, SelectedFeatureSheet } from './parcels/ParcelSheets';
import { SigefDebugOverlay } from './registries/SigefDebugOverlay';
import { sigefDebugEnabled } from './registries/sigefDebug';
import { SurveyFormSheet } from './temporal/SurveyPanels';

interface MapSheet {
  id: string;
  render: (map: MapGroups) => ReactNode;
}

/** A sheet that is open while `find` answers what it is about, or `true` where that is the map itself. */
function sheet<Subject>(
  id: string,
  find: (map: MapGroups) => Subject | false | undefined,
  Sheet: ComponentType<SheetProps<Subject>>,
): MapSheet {
  return {
    id,
    render(map) {
      const subject = find(map);
      return subject !== undefined && subject !== false && <Sheet map={map} subject={subject} />;
    },
  };
}

/** Panels, cards and dialogs over the map: a new one is a row here. Large ones are loaded with `lazy`. */
export const sheets: readonly MapSheet[] = [
  // The panels of the division and the old pictures reach over the middle of the map.
  sheet(
    'centre',
    ({ field, division, imagery }) => field.isReadoutOn && !division.panel && !imagery.isOpen,
    CentreReadout,
  ),
  // The division's panel stands in its place.
  sheet(
    'stakeout',
    ({ stakeout, mode, division }) =>
      mode.current === 'navigate' && !stakeout.isEntryOpen && !division.panel && stakeout.target,
    StakeoutSheet,
  ),
  sheet('utm-target', ({ stakeout }) => stakeout.isEntryOpen, UtmEntrySheet),
  sheet('sun', ({ field }) => field.isSunOpen, SunSheet),
  sheet('elevation', ({ profile }) => profile.reading, ElevationSheet),
  sheet('field-questions', () => true, FieldQuestions),
  sheet('replace-area', ({ area }) => area.roomAsked, ReplaceAreaDialog),
  sheet(
    'lot',
    ({ division, mode }) => !division.panel && !mode.areToolsHidden && division.applied?.selectedLot,
    LotSheet,
  ),
  sheet('lots-plan', ({ division }) => division.applied?.plan.form, PlanFormSheet),
  sheet('keep-cad-drawing', ({ cad, area }) => cad.isAsking && !area.roomAsked, KeepDrawingDialog),
  sheet('survey-form', ({ survey }) => survey.isFormOpen && survey.feature, SurveyFormSheet),
  sheet('feature', ({ features }) => features.selected, SelectedFeatureSheet),
  sheet('boundary', ({ reference }) => reference.ibge.selected, BoundarySheet),
  // Always there, also while it is closed: so the search keeps its text and its results.
  sheet('search', () => true, SearchSheet),
  sheet('packages', ({ search }) => search.openPanel === 'packages', PackagesSheet),
  sheet('import-choice', ({ files }) => files.choice, ImportChoiceSheet),
  sheet('sigef-debug', () => sigefDebugEnabled, SigefDebugOverlay),
];
