/*
 * Connects the map's state to the sheets that lie over it: the card or dossier of a selected
 * feature, the popup of an IBGE boundary, the property search and the offline packages. Each
 * component takes what it shows from the `map` groups, and from a `subject` where one thing was
 * tapped, and answers the user by calling back into those groups. The choice between card and
 * dossier is the one piece of state kept here; the selection and the open panel live in `map`.
 */
import { lazy, Suspense, startTransition, useState } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { isFarmAlert, isOfWatchlist } from '../../farm/farmFeatures';
import { FeatureCard } from '../../registries/card/FeatureCard';
import { IbgeBoundaryPopup } from '../../registries/ibge/IbgeBoundaryPopup';
import type { IbgeBoundary } from '../../registries/ibge/ibgeBoundaries';
import { OfflinePackagesSheet } from '../../registries/offline/OfflinePackagesSheet';
import { PropertySearchSheet } from '../../registries/search/PropertySearchSheet';
import { useRestingView } from '../../surface/useSurfaceView';
import { extentOf } from '../../surface/view';
import { exportFeature } from '../export/exportFromMap';
import { hasExportablePolygon } from '../export/featureExportModel';
import type { SheetProps } from '../groups';
import { FramedGround } from '../view/FramedGround';
import { featuresBounds } from '../view/featuresBounds';
import styles from './ParcelSheets.module.css';

/**
 * `lazy` needs a module with a default export, so the named one is passed on under that key. The
 * import starts when the dossier is first rendered, not when the map opens.
 */
const FarmDossierScreen = lazy(async () => ({
  default: (await import('../../farm/dossier/screen/FarmDossierScreen')).FarmDossierScreen,
}));

/** The card of the selected feature, or the dossier that was opened from it. */
export function SelectedFeatureSheet({ map, subject: feature }: SheetProps<PublicFeature>) {
  const { features, parcels, survey } = map;
  const { deforestationReport: report } = parcels;
  // The id is kept instead of a flag, so that a dossier belongs to one feature: when another one
  // is selected the ids differ and its card is shown.
  const [dossierOf, setDossierOf] = useState<string>();

  // Only for a property with an outline can there be a dossier, a file or a report.
  const hasPolygon = hasExportablePolygon(feature) && !isFarmAlert(feature);
  // A feature usable as a project can be reviewed even without a polygon; one of the watchlist
  // needs the polygon too.
  const isReviewable = feature.isUsableAsProject || (hasPolygon && isOfWatchlist(feature));
  // Compared by id, so another object for the same imported feature still counts.
  const isEditable = features.imported.some(({ id }) => id === feature.id) && !isOfWatchlist(feature);
  // The card stays until the dossier is loaded: a second tap would fall through to the map.
  const openDossier = ({ id }: PublicFeature) => startTransition(() => setDossierOf(id));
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
            onClose={() => features.select(undefined)}
            actions={{
              // `onUse` is given for every feature. The others are undefined where they don't
              // apply, and the three that go through `withProperty` act on the feature which that
              // hands them.
              onUse: () => parcels.use(feature),
              onEdit: isEditable ? () => parcels.edit(feature) : undefined,
              onOpenDossier: hasPolygon ? () => void parcels.withProperty(feature, openDossier) : undefined,
              onExportGeometry: hasPolygon ? (format) => exportFeature(map, feature, format) : undefined,
              prodesReport: hasPolygon
                ? { isBusy: report.isBusy, generate: () => void parcels.withProperty(feature, report.start) }
                : undefined,
              onStartTemporalSurvey: isReviewable ? () => survey.start(feature) : undefined,
            }}
          />
          <FramedGround
            surface={map.surface}
            findBox={() => featuresBounds([feature])}
            subject={feature.id}
          />
        </div>
      )}
    </Suspense>
  );
}

/**
 * Closing selects nothing, which is also how a tap on a feature takes the boundary away.
 */
export function BoundarySheet({ map, subject: boundary }: SheetProps<IbgeBoundary>) {
  return (
    <div className={styles.card}>
      <IbgeBoundaryPopup boundary={boundary} onClose={() => map.reference.ibge.select()} />
    </div>
  );
}

export function SearchSheet({ map: { search } }: SheetProps) {
  return (
    <PropertySearchSheet
      open={search.openPanel === 'search'}
      onClose={() => search.open()}
      onSearch={search.search}
      onPick={search.pick}
    />
  );
}

/**
 * `open` is constant here, unlike in the search sheet, so whoever renders this decides when it is
 * shown.
 */
export function PackagesSheet({ map: { search, surface } }: SheetProps) {
  const view = useRestingView(surface);
  return <OfflinePackagesSheet open onClose={() => search.open()} viewBbox={extentOf(view)} />;
}
