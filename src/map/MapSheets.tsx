import { Fragment } from 'react';
import { CadEditorSheet } from './cad/CadSheets';
import type { MapGroups } from './groups';
import { sheets } from './sheets';

/** Whatever is open over the map. */
export function MapSheets({ map }: { map: MapGroups }) {
  // The CAD editor has the map to itself.
  if (map.cad.isOpen) return <CadEditorSheet map={map} />;
  return sheets.map(({ id, render }) => <Fragment key={id}>{render(map)}</Fragment>);
}
