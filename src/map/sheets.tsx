import type { ComponentType } from 'react';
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
import type { MapGroups } from './groups';
import { ImportChoiceSheet } from './import/ImportChoiceSheet';
import { BoundarySheet, PackagesSheet, SearchSheet, SelectedFeatureSheet } from './registries/ParcelSheets';
import { SigefDebugOverlay } from './registries/SigefDebugOverlay';
import { sigefDebugEnabled } from './registries/sigefDebug';
import { SurveyFormSheet } from './temporal/ReviewPanels';

interface MapSheet {
  id: string;
  /** The sheet is rendered only while this is true, so it may rely on what is tested here. */
  isOpen: (map: MapGroups) => boolean;
  Sheet: ComponentType<{ map: MapGroups }>;
}

/** Panels, cards and dialogs over the map: a new one is a row here. Large ones are loaded with `lazy`. */
export const sheets: readonly MapSheet[] = [
  {
    id: 'centre',
    // The panels of the division and the old pictures reach over the middle of the map.
    isOpen: ({ field, division, imagery }) => field.isReadoutOn && !division.isOpen && !imagery.isOpen,
    Sheet: CentreReadout,
  },
  {
    id: 'stakeout',
    // The division's panel stands in its place.
    isOpen: ({ stakeout, mode, division }) =>
      mode.current === 'navigate' &&
      stakeout.target !== undefined &&
      !stakeout.isEntryOpen &&
      !division.isOpen,
    Sheet: StakeoutSheet,
  },
  { id: 'utm-target', isOpen: ({ stakeout }) => stakeout.isEntryOpen, Sheet: UtmEntrySheet },
  { id: 'sun', isOpen: ({ field }) => field.isSunOpen, Sheet: SunSheet },
  { id: 'elevation', isOpen: ({ profile }) => profile.reading !== undefined, Sheet: ElevationSheet },
  { id: 'field-questions', isOpen: () => true, Sheet: FieldQuestions },
  { id: 'replace-area', isOpen: ({ area }) => area.isAskingForRoom, Sheet: ReplaceAreaDialog },
  {
    id: 'lot',
    isOpen: ({ division, mode }) =>
      division.selectedLot !== undefined && !division.isOpen && !mode.areToolsHidden,
    Sheet: LotSheet,
  },
  { id: 'lots-plan', isOpen: ({ division }) => division.planInfo !== undefined, Sheet: PlanFormSheet },
  {
    id: 'keep-cad-drawing',
    // An empty drawing needn't be asked about.
    isOpen: ({ cad, area }) =>
      cad.isAsking && !area.isAskingForRoom && (cad.state?.drawing.entities.length ?? 0) > 0,
    Sheet: KeepDrawingDialog,
  },
  {
    id: 'survey-form',
    isOpen: ({ survey }) => survey.feature !== undefined && survey.isFormOpen,
    Sheet: SurveyFormSheet,
  },
  { id: 'feature', isOpen: ({ features }) => features.selected !== undefined, Sheet: SelectedFeatureSheet },
  { id: 'boundary', isOpen: ({ reference }) => reference.ibge.selected !== undefined, Sheet: BoundarySheet },
  { id: 'search', isOpen: () => true, Sheet: SearchSheet },
  { id: 'packages', isOpen: ({ search }) => search.openPanel === 'packages', Sheet: PackagesSheet },
  { id: 'import-choice', isOpen: ({ files }) => files.choice !== undefined, Sheet: ImportChoiceSheet },
  { id: 'sigef-debug', isOpen: () => sigefDebugEnabled, Sheet: SigefDebugOverlay },
];
