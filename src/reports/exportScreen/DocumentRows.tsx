import { isOnGlobe } from '../../core/coordinateSystem';
import { sanitizeFileBase } from '../../core/fileNames';
import { ExportDownloadRow } from '../../delivery/ExportDownloadRow';
import type { ExportProject } from '../exportProject';
import { labelOf } from '../packages/deliveryPresets';
import { makeProjectFile, projectFiles } from '../projectFiles';
import styles from './DocumentRows.module.css';
import { ExportHeading } from './ExportHeading';
import { type ExportRow, type ExportRowGroup, listExportRows } from './exportRows';

/** The documents that are downloaded one by one. */
export function DocumentRows({ project }: { project: ExportProject }) {
  const { photos, polygon, parsedData } = project;
  const hasPlace = isOnGlobe(polygon, parsedData.info.coordinateSystem);
  return listExportRows(photos.size, hasPlace).map((group) => (
    <RowGroup key={group.title} group={group} project={project} />
  ));
}

function RowGroup({ group, project }: { group: ExportRowGroup; project: ExportProject }) {
  const { title, isFolded, rows } = group;
  const list = (
    <div className={styles.rows}>
      {rows.map((row) => (
        <DocumentRow key={row.id} row={row} project={project} />
      ))}
    </div>
  );
  return isFolded ? (
    <details className={styles.more}>
      <summary>{title}</summary>
      {list}
    </details>
  ) : (
    <>
      <ExportHeading>{title}</ExportHeading>
      {list}
    </>
  );
}

function DocumentRow({ row: { id, ...look }, project }: { row: ExportRow; project: ExportProject }) {
  const { ending, mimeType } = projectFiles[id];
  return (
    <ExportDownloadRow
      label={labelOf(id)}
      {...look}
      onDownload={async (warn) => ({
        filename: sanitizeFileBase(project.info.nomeImovel) + ending,
        mimeType,
        data: await makeProjectFile(id, project, warn),
      })}
    />
  );
}
