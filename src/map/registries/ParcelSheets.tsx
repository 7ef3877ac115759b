/*
 * Renders the sheets, dialogs and the bar that the map shows for parcels, limits, packages and
 * imports. Each takes the whole map object and picks out the groups it needs; what is open or
 * chosen mostly lives in those groups, and the buttons call back into them. Several read a
 * selection or choice with a non-null assertion, so the parent must mount them only while that
 * value exists. SelectedFeatureSheet alone keeps state of its own: which feature's dossier is
 * open.
 */
import { lazy, Suspense, startTransition, useState } from 'react';
import { countOf } from '../../core/format';
import { isFarmAlert, isOfWatchlist } from '../../farm/farmFeatures';
import { FeatureCard } from '../../registries/FeatureCard';
import type { FeatureExportFormat } from '../../registries/featureActions';
import { IbgeBoundaryPopup } from '../../registries/IbgeBoundaryPopup';
import { OfflinePackagesSheet } from '../../registries/OfflinePackagesSheet';
import { PropertySearchSheet } from '../../registries/PropertySearchSheet';
import { useRestingView } from '../../surface/useSurfaceView';
import { extentOf } from '../../surface/view';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import { Dialog } from '../../ui/Dialog';
import { hasExportablePolygon } from '../export/featureExportModel';
import type { MapGroups } from '../groups';
import { recordMapUsage } from '../usage';
import { FramedGround } from '../view/FramedGround';
import { cornersOf } from '../view/featureBounds';
import styles from './ParcelSheets.module.css';

/**
 * lazy wants a module with a default export, so the named one is wrapped. The code is fetched when
 * the dossier is first rendered.
 */
const FarmDossierScreen = lazy(async () => ({
  default: (await import('../../farm/dossier/FarmDossierScreen')).FarmDossierScreen,
}));

/**
 * The card of the selected feature, or the dossier that was opened from it. Open only while there is such a feature.
 */
export function SelectedFeatureSheet({ map }: { map: MapGroups }) {
  const { features, parcels, notices, survey } = map;
  const feature = features.selected!;
  // Holds the feature's id rather than a plain flag: when another feature is selected the ids
  // differ, and its card appears instead of a dossier.
  const [dossierOf, setDossierOf] = useState<string>();

  async function exportGeometry(format: FeatureExportFormat) {
    const name = format.toUpperCase();
    recordMapUsage(`selected_feature_export_${format}`, 'download', `Exportar geometria ${name}`, {
      source: feature.sourceId,
    });
    // The import is inside the try as well, so export code that can't be loaded leads to the same
    // notice as a failed export.
    try {
      const { downloadFeatureExport } = await import('../export/featureExport');
      const { ok, canceled } = await downloadFeatureExport(feature, format);
      // Canceling is the user's own choice and gets no notice. A result that is neither ok nor
      // canceled falls through to the notice, just like an exception.
      if (ok || canceled) return;
    } catch {
      // The notice below tells the user.
    }
    notices.tell('selection', 'Não foi possível exportar esta geometria.');
  }

  // Only for a property with an outline can there be a dossier, a file or a report.
  const hasPolygon = hasExportablePolygon(feature) && !isFarmAlert(feature);
  // Only an imported feature can be edited, and one from the watchlist can't, even if it is among
  // the imported ones.
  const isEditable = features.imported.some(({ id }) => id === feature.id) && !isOfWatchlist(feature);
  // The card stays until the dossier is loaded: a second tap would fall through to the map.
  return (
    <Suspense fallback={null}>
      {dossierOf === feature.id ? (
        <FarmDossierScreen
          feature={feature}
          onClose={() => setDossierOf(undefined)}
          onGenerateDocs={() => parcels.use(feature)}
        />
      ) : (
        <div className={styles.card}>
          <FeatureCard
            feature={feature}
            others={features.tapped.filter((other) => other !== feature)}
            onSelect={(other) => features.select(other, features.tapped)}
            onUse={() => parcels.use(feature)}
            onClose={() => features.select(undefined)}
            onEdit={isEditable ? () => parcels.edit(feature) : undefined}
            onOpenDossier={hasPolygon ? () => startTransition(() => setDossierOf(feature.id)) : undefined}
            onExportGeometry={hasPolygon ? exportGeometry : undefined}
            onGenerateProdesReport={
              hasPolygon ? () => void parcels.deforestationReport.start(feature) : undefined
            }
            prodesReportBusy={parcels.deforestationReport.isBusy}
            onStartTemporalSurvey={feature.isUsableAsProject ? () => survey.start(feature) : undefined}
          />
          <FramedGround surface={map.surface} places={cornersOf(feature)} subject={feature.id} />
        </div>
      )}
    </Suspense>
  );
}

/** Open only while a municipality is selected. */
export function BoundarySheet({
  map: {
    reference: { ibge },
  },
}: {
  map: MapGroups;
}) {
  // Calling select without a boundary clears the selection, which is how the popup closes.
  return (
    <div className={styles.card}>
      <IbgeBoundaryPopup boundary={ibge.selected!} onClose={() => ibge.select()} />
    </div>
  );
}

/** Always there, also while it is closed: so the search keeps its text and its results. */
export function SearchSheet({ map: { parcels } }: { map: MapGroups }) {
  // Here open follows parcels.openSheet, and parcels.open without a name closes the sheet.
  return (
    <PropertySearchSheet
      open={parcels.openSheet === 'search'}
      onClose={() => parcels.open()}
      onSearch={parcels.search}
      onPick={parcels.pick}
    />
  );
}

/**
 * Unlike the search sheet, this one is open whenever it is rendered, so the parent decides by
 * mounting it.
 */
export function PackagesSheet({ map: { parcels, surface } }: { map: MapGroups }) {
  // The packages are offered for the resting view, so the extent doesn't follow each frame of a
  // moving map.
  const view = useRestingView(surface);
  return <OfflinePackagesSheet open onClose={() => parcels.open()} viewBbox={extentOf(view)} />;
}

/** Asks before something replaces a drawing that isn't a project yet. */
export function ReplaceAreaDialog({ map: { area } }: { map: MapGroups }) {
  // Both ways out give an answer to area.answerForRoom. Closing the dialog counts as false, the
  // same as choosing to keep the drawing.
  return (
    <ConfirmDialog
      title="Substituir o desenho do mapa?"
      verb="Substituir"
      wayBack="Manter o desenho"
      onClose={() => area.answerForRoom(false)}
      onConfirm={() => area.answerForRoom(true)}
    >
      <p>A área desenhada, com {area.vertices.length} vértices, ainda não virou projeto e será apagada.</p>
    </ConfirmDialog>
  );
}

/** Offers the sheets or parcels of a file that has several. Open only while there is something to choose. */
export function ImportChoiceSheet({ map: { files } }: { map: MapGroups }) {
  // The kind only changes the title. Picking an option passes its id to choose, while closing
  // calls it with none, which cancels the selection.
  const { kind, options } = files.choice!;
  return (
    <Dialog
      title={kind === 'ods' ? 'Escolha o perímetro' : 'Escolha a parcela'}
      place="sheet"
      closeLabel="Cancelar seleção"
      onClose={() => void files.choose()}
    >
      <p className={styles.note}>Vira um polígono no mapa. Você pode importar os outros depois.</p>
      <ul className={styles.options}>
        {options.map(({ id, name, pointCount, sub }) => (
          <li key={id}>
            <button type="button" onClick={() => void files.choose(id)}>
              <strong>{name}</strong>
              <span>
                {pointCount} {pointCount === 1 ? 'vértice' : 'vértices'} · {sub}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </Dialog>
  );
}

/** Tells how many areas were imported, with buttons to add, edit and remove them. */
export function ImportedBar({ map: { features, files, parcels, notices } }: { map: MapGroups }) {
  const { imported } = features;
  // Undefined when nothing is imported, hence the checks below. A watchlist farm in first place
  // replaces the count with its own text. The edit button needs exactly one import that isn't from
  // the watchlist: with three there is a count but no edit button, since it couldn't tell which
  // one is meant.
  const [first] = imported;
  return (
    <div className={styles.bar} data-map-control>
      <span className={styles.dot} />
      <span>
        {first && isOfWatchlist(first)
          ? 'Fazenda monitorada'
          : countOf(imported.length, 'imóvel importado', 'imóveis importados')}
      </span>
      <button type="button" aria-label="Adicionar outro arquivo ao mapa" onClick={files.openPicker}>
        + Adicionar
      </button>
      {first && imported.length === 1 && !isOfWatchlist(first) && (
        <button type="button" aria-label="Editar geometria importada" onClick={() => parcels.edit(first)}>
          Editar
        </button>
      )}
      <button
        type="button"
        aria-label="Remover feições importadas"
        onClick={() => {
          // Removes every import at once, not just the first, and then takes away the notice kept
          // under 'place'.
          features.removeAll();
          notices.clear('place');
        }}
      >
        ×
      </button>
    </div>
  );
}
