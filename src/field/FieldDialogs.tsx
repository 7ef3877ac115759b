import type { ReactNode } from 'react';
import { BackgroundLocationDisclosure } from './BackgroundLocationDisclosure';
import { DiscardTrackDialog } from './DiscardTrackDialog';
import { type FieldSheet, useFieldState } from './fieldState';
import { ProtectRecordingSheet } from './ProtectRecordingSheet';
import { TrackExportSheet } from './TrackExportSheet';

const dialogs: Record<FieldSheet, () => ReactNode> = {
  disclosure: () => <BackgroundLocationDisclosure />,
  export: () => <TrackExportSheet />,
  protect: () => <ProtectRecordingSheet />,
  discard: () => <DiscardTrackDialog />,
};

/** What the field tools ask over the map. */
export function FieldDialogs() {
  const sheet = useFieldState((field) => field.sheet);
  return sheet ? dialogs[sheet]() : null;
}
