/*
 * Shows the documents that can be downloaded singly, parted into titled groups, and turns a click
 * into a named file. `listExportRows` decides which groups and rows there are from the number of
 * photos and from whether the polygon can be placed on the globe. A row holds just its look and an
 * id; label, file ending, MIME type and content are looked up by that id elsewhere. Data is made
 * at the click, so rendering the list costs no document work.
 */
import { sanitizeFileBase } from '../../core/format/fileNames';
import { countOf } from '../../core/format/format';
import { isOnGlobe } from '../../core/systems/coordinateSystem';
import { ExportDownloadRow, type RowAccent } from '../../delivery/ExportDownloadRow';
import type { IconName } from '../../ui/drawing/icons';
import type { ExportProject } from '../exportProject';
import { labelOf } from '../packages/deliveryPresets';
import { makeProjectFile, type ProjectFileId, projectFiles } from '../projectFiles';
import styles from './DocumentRows.module.css';

/** The documents that are downloaded one by one. */
export function DocumentRows({ project }: { project: ExportProject }) {
  const { photos, polygon, parsedData } = project;
  // Decides about the KML row alone, since a KML file needs positions on the globe.
  const hasPlace = isOnGlobe(polygon, parsedData.info.coordinateSystem);
  return listExportRows(photos.size, hasPlace).map((group) => (
    <RowGroup key={group.title} group={group} project={project} />
  ));
}

function RowGroup({ group, project }: { group: ExportRowGroup; project: ExportProject }) {
  const { title, isFolded, rows } = group;
  // Built once and placed in either frame below, so folded and open groups show their rows alike.
  const list = (
    <div className={styles.rows}>
      {rows.map((row) => (
        <DocumentRow key={row.id} row={row} project={project} />
      ))}
    </div>
  );
  // A native `details` element keeps its own open state, so no React state is needed for folding.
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

/**
 * Takes `id` out of the row, so that `look` holds just `icon`, `sub` and `accent` and can be
 * spread onto the download row.
 */
function DocumentRow({ row: { id, ...look }, project }: { row: ExportRow; project: ExportProject }) {
  // The ending is put behind the cleaned property name: "_RELATORIO_GNSS.pdf" gives
  // "FAZENDA_BOA_ESPERANÇA_RELATORIO_GNSS.pdf". `warn` is handed through to the maker, which can
  // then report gaps beside this very row.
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

/** Parts the export screen's documents by their kind. */
export function ExportHeading({ children }: { children: string }) {
  return <h2 className={styles.heading}>{children}</h2>;
}

/**
 * Checked against `RowAccent` while the keys stay known, so a row that names a missing accent
 * fails to compile.
 */
const accents = {
  memorial: ['#1e3a8a', '#bfdbfe'],
  plan: ['#134e4a', '#99f6e4'],
  report: ['#4c1d95', '#ddd6fe'],
  data: ['#334155', '#e2e8f0'],
  photo: ['#831843', '#fbcfe8'],
} satisfies Record<string, RowAccent>;

/** One document that the export screen offers by itself. */
export interface ExportRow {
  /**
   * Ties the row to its entry in `projectFiles` and to its label, and serves as the React key, so
   * it may occur once within a group.
   */
  id: ProjectFileId;
  icon: IconName;
  sub: string;
  accent: RowAccent;
}

export interface ExportRowGroup {
  /**
   * Also the React key of the group, so no two groups may share a title.
   */
  title: string;
  /** Hidden at first: another form of a document above. */
  isFolded?: true;
  rows: readonly ExportRow[];
}

/**
 * Shown first and whatever the project holds; neither photos nor the place on the globe change
 * this group.
 */
const main: readonly ExportRow[] = [
  {
    id: 'planta-pdf',
    icon: 'map-polygon',
    sub: 'Layout A4 paisagem com satélite e carimbo',
    accent: accents.plan,
  },
  {
    id: 'memorial-pdf',
    icon: 'document',
    sub: 'Documento vetorial para impressão e assinatura',
    accent: accents.memorial,
  },
  {
    id: 'planta-sigef-pdf',
    icon: 'map-polygon',
    sub: 'Padrão SIGEF A4 — satélite, confrontantes CAR/SIGEF e coordenadas',
    accent: accents.plan,
  },
];

/**
 * Also the base of the middle group: photo rows are appended to a copy, and this array stays as it
 * is.
 */
const pieces: readonly ExportRow[] = [
  {
    id: 'anuencia-pdf',
    icon: 'folder-doc',
    sub: 'Modelo para coleta de assinaturas dos confrontantes',
    accent: accents.report,
  },
  {
    id: 'requerimento-pdf',
    icon: 'document',
    sub: 'Peça formal com linhas para preencher',
    accent: accents.report,
  },
  {
    id: 'laudo-pdf',
    icon: 'shield-search',
    sub: 'Parecer técnico do levantamento, sujeito à conferência',
    accent: accents.report,
  },
  {
    id: 'gnss-pdf',
    icon: 'gnss',
    sub: 'Indicadores GNSS por vértice + resumo técnico',
    accent: accents.report,
  },
];

/**
 * The ids matter here: `listExportRows` finds the KML row by `kml` in order to drop it.
 */
const otherForms: readonly ExportRow[] = [
  {
    id: 'perimetro-csv',
    icon: 'layers',
    sub: 'Planilha com vértices, azimutes e distâncias',
    accent: accents.data,
  },
  { id: 'pontos-csv', icon: 'gnss', sub: 'Tabela completa com qualidade GNSS', accent: accents.data },
  { id: 'kml', icon: 'satellite', sub: 'Para Google Earth e Google Maps', accent: accents.data },
  {
    id: 'planta-html',
    icon: 'map-polygon',
    sub: 'Versão web — abrir no browser e imprimir',
    accent: accents.plan,
  },
  { id: 'memorial-txt', icon: 'document', sub: 'Texto simples para edição', accent: accents.memorial },
];

/** The documents offered one by one: first what every delivery has, last other forms of the same. */
export function listExportRows(photoCount: number, isOnGlobe: boolean): readonly ExportRowGroup[] {
  // With no photos and a polygon off the globe the groups hold 3, 4 and 4 rows; with photos and a
  // place on the globe 3, 6 and 5. No group can become empty, so the titles never stand alone.
  return [
    { title: 'Planta e memorial', rows: main },
    {
      title: 'Peças e relatórios',
      rows: photoCount > 0 ? [...pieces, ...listPhotoRows(photoCount)] : pieces,
    },
    {
      title: 'Planilhas, KML e outros formatos',
      isFolded: true,
      rows: isOnGlobe ? otherForms : otherForms.filter(({ id }) => id !== 'kml'),
    },
  ];
}

/**
 * A `const` may stand below its user here, because `listExportRows` runs only after the module has
 * loaded. One photo reads "1 foto vinculada aos vértices"; both forms are given since two words
 * change in the plural.
 */
const listPhotoRows = (photoCount: number): ExportRow[] => [
  {
    id: 'fotos-pdf',
    icon: 'camera',
    sub: countOf(photoCount, 'foto vinculada aos vértices', 'fotos vinculadas aos vértices'),
    accent: accents.photo,
  },
  {
    id: 'fotos-premium-pdf',
    icon: 'camera',
    sub: 'Foto + mini satélite por vértice — uma página por foto',
    accent: accents.photo,
  },
];
