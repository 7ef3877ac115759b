/*
 * Gathers the open project's data for the diagnosis and leads from there to the screens where the
 * property data or the order of the vertices can be corrected. Both the polygon and the parsed
 * data are needed, as the latter hold the coordinate system; without them nothing is drawn.
 */
import { DiagnosisScreen } from '../../quality/diagnosis/DiagnosisScreen';
import { goTo } from '../appState';
import { usePolygon } from '../openProject/usePolygon';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  const { companyInfo, project } = app.value;
  const { parsedData, orderedVertices, propertyInfo, confrontantes } = project;
  const polygon = usePolygon(app.value);
  return (
    polygon &&
    parsedData && (
      <DiagnosisScreen
        vertices={orderedVertices}
        polygon={polygon}
        propertyInfo={propertyInfo}
        companyInfo={companyInfo}
        confrontantes={confrontantes}
        coordSystem={parsedData.info.coordinateSystem}
        isZoneGuessed={parsedData.info.isZoneGuessed}
        onContinue={() => goTo(app, 'export')}
        onFixInfo={() => goTo(app, 'property-info')}
        onFixVertices={() => goTo(app, 'order-vertices')}
        onGnssReport={() => goTo(app, 'gnss-quality')}
        onBack={() => goTo(app, 'result')}
      />
    )
  );
}
