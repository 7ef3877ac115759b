/*
 * Draws the step of the open project and links the steps into one path: points, perimeter, order,
 * property, neighbours, result, diagnosis and export. Edits go through changeProject, which
 * updates the project in app state. The polygon and the memorial text are derived from that
 * project here and shared by the later screens. The steps are grouped by the data they need, so
 * the guards between the groups must keep their order.
 */
import { useMemo } from 'react';
import { buildMemorialModel, renderMemorialText } from '../core/memorial';
import { hasBackend } from '../platform/backend';
import {
  changePerimeterSelection,
  changePoints,
  changeVertexOrder,
  matchConfrontantesToRing,
} from '../project/openProject';
import type { AppStep } from '../project/records';
import { changeProject, goTo } from './appState';
import { lazyScreen } from './lazyScreen';
import type { StepProps } from './StepScreen';

/**
 * Created once at module level, so that each screen keeps the same component type from render to
 * render and holds its state.
 */
const PointsListScreen = lazyScreen(() => import('../workflow/PointsListScreen'), 'PointsListScreen');
const SelectPerimeterScreen = lazyScreen(
  () => import('../workflow/SelectPerimeterScreen'),
  'SelectPerimeterScreen',
);
const OrderVerticesScreen = lazyScreen(
  () => import('../workflow/OrderVerticesScreen'),
  'OrderVerticesScreen',
);
const PropertyInfoScreen = lazyScreen(() => import('../workflow/PropertyInfoScreen'), 'PropertyInfoScreen');
const ConfrontantesScreen = lazyScreen(
  () => import('../workflow/ConfrontantesScreen'),
  'ConfrontantesScreen',
);
const ResultScreen = lazyScreen(() => import('../reports/ResultScreen'), 'ResultScreen');
const DiagnosisScreen = lazyScreen(() => import('../quality/DiagnosisScreen'), 'DiagnosisScreen');
const GnssQualityScreen = lazyScreen(() => import('../quality/GnssQualityScreen'), 'GnssQualityScreen');
const PhotoReportScreen = lazyScreen(() => import('../photos/PhotoReportScreen'), 'PhotoReportScreen');
const DeliveryPackageScreen = lazyScreen(
  () => import('../reports/DeliveryPackageScreen'),
  'DeliveryPackageScreen',
);
const ExportScreen = lazyScreen(() => import('../reports/ExportScreen'), 'ExportScreen');

/** The screens of an open project. One whose data are missing shows nothing. */
export function ProjectStep({ app, account, onDiscard }: StepProps) {
  const { step, project, companyInfo, pointsListBack } = app.value;
  const { parsedData, orderedVertices, confrontantes, propertyInfo, photos, sigefProvided } = project;
  // Empty while there is no parsed data, so the screens and the memorial receive a string in any
  // case.
  const coordSystem = parsedData?.info.coordinateSystem ?? '';

  // Below three vertices there is no ring and the result is null. The memo depends on
  // preserveVertexNames alone, not on all the parsed data, so a change to other survey data does
  // not rebuild the model.
  const polygon = useMemo(
    () =>
      orderedVertices.length >= 3
        ? buildMemorialModel(orderedVertices, confrontantes, parsedData?.preserveVertexNames ?? false)
        : null,
    [orderedVertices, confrontantes, parsedData?.preserveVertexNames],
  );
  // Relies on the polygon keeping its identity through the memo above. A change to the property
  // info renders the text again but leaves the polygon alone.
  const memorial = useMemo(
    () => (polygon ? renderMemorialText(polygon, propertyInfo, coordSystem) : ''),
    [polygon, propertyInfo, coordSystem],
  );
  // Gives a handler instead of navigating at once, so it can be passed as a prop directly.
  const to = (next: AppStep) => () => goTo(app, next);

  // This step and the next stand before both guards because they work without parsed data or a
  // full ring. With two vertices there is no polygon, yet the order can still be edited.
  if (step === 'order-vertices') {
    return (
      <OrderVerticesScreen
        vertices={orderedVertices}
        onChangeVertices={(vertices) => changeProject(app, (open) => changeVertexOrder(open, vertices))}
        onNext={to('property-info')}
        onBack={to('select-perimeter')}
      />
    );
  }
  if (step === 'property-info') {
    return (
      <PropertyInfoScreen
        info={propertyInfo}
        companyInfo={companyInfo}
        onChange={(info) => changeProject(app, (open) => ({ ...open, propertyInfo: info }))}
        onCompanyChange={(company) => app.update((state) => ({ ...state, companyInfo: company }))}
        onNext={() => {
          // The neighbours are matched to the current ring before the step changes, so the next
          // screen starts with a list that fits the sides as last ordered.
          changeProject(app, matchConfrontantesToRing);
          goTo(app, 'confrontantes');
        }}
        onBack={to('order-vertices')}
      />
    );
  }

  // The steps below read the survey itself but need no polygon, which is why they come before the
  // second guard. Points and perimeter must stay within reach while fewer than three vertices are
  // chosen.
  if (!parsedData) return null;
  switch (step) {
    // The way back is read from app state, since the list can be reached from more than one place.
    case 'points-list':
      return (
        <PointsListScreen
          data={parsedData}
          onChangePoints={(points) => changeProject(app, (open) => changePoints(open, points))}
          onNext={to('select-perimeter')}
          onBack={to(pointsListBack)}
        />
      );
    case 'select-perimeter':
      return (
        <SelectPerimeterScreen
          data={parsedData}
          selected={project.selectedIds}
          onChangeSelected={(ids) => changeProject(app, (open) => changePerimeterSelection(open, ids))}
          onNext={to('order-vertices')}
          onBack={to('points-list')}
        />
      );
    // A side branch from the diagnosis: back returns there, while going on leads to the export.
    case 'gnss-quality':
      return (
        <GnssQualityScreen points={parsedData.points} onContinue={to('export')} onBack={to('diagnosis')} />
      );
    // Done and back both lead to the export, as each change to the photos is already in the
    // project.
    case 'photo-report':
      return (
        <PhotoReportScreen
          points={parsedData.points}
          photos={photos}
          onPhotosChange={(next) => changeProject(app, (open) => ({ ...open, photos: next }))}
          onDone={to('export')}
          onBack={to('export')}
        />
      );
  }

  // From here on the screens describe a closed ring. A step that none of the groups knows also
  // ends in null, here or in the default below.
  if (!polygon) return null;
  // The package and the export get the same set of values, so both deliver the same polygon and
  // memorial.
  const exportProject = { polygon, info: propertyInfo, parsedData, memorial, companyInfo, photos };
  switch (step) {
    case 'confrontantes':
      return (
        <ConfrontantesScreen
          polygon={polygon}
          confrontantes={confrontantes}
          onChange={(list) => changeProject(app, (open) => ({ ...open, confrontantes: list }))}
          onNext={to('result')}
          onBack={to('property-info')}
        />
      );
    // The export button of the result leads to the diagnosis first, not straight to the export.
    case 'result':
      return (
        <ResultScreen
          polygon={polygon}
          info={propertyInfo}
          coordSystem={coordSystem}
          parsedData={parsedData}
          companyInfo={companyInfo}
          presetSat={project.presetSat}
          onExport={to('diagnosis')}
          onBack={to('confrontantes')}
          onHome={onDiscard}
        />
      );
    case 'diagnosis':
      return (
        <DiagnosisScreen
          vertices={orderedVertices}
          polygon={polygon}
          propertyInfo={propertyInfo}
          companyInfo={companyInfo}
          confrontantes={confrontantes}
          coordSystem={coordSystem}
          onContinue={to('export')}
          onFixInfo={to('property-info')}
          onGnssReport={to('gnss-quality')}
          onBack={to('result')}
        />
      );
    case 'delivery-package':
      return <DeliveryPackageScreen {...exportProject} sigefProvided={sigefProvided} onBack={to('export')} />;
    // Back returns to the result and skips the diagnosis. The way to the map is offered only to a
    // project whose origin is satellite, and the account only where there is a backend; otherwise
    // the handler is undefined.
    case 'export':
      return (
        <ExportScreen
          {...exportProject}
          initialSigefProvided={sigefProvided}
          onSigefProvided={(data) => changeProject(app, (open) => ({ ...open, sigefProvided: data }))}
          onPhotoReport={to('photo-report')}
          onDeliveryPackage={to('delivery-package')}
          onEditConfrontantes={to('confrontantes')}
          onReturnToSatellite={project.meta?.origin === 'satellite' ? to('satellite-draw') : undefined}
          onOpenAccount={hasBackend() ? account.openAccountOrLogin : undefined}
          onBack={to('result')}
          onHome={onDiscard}
        />
      );
    default:
      return null;
  }
}
