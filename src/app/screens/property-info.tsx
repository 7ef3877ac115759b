import { matchConfrontantesToRing } from '../../project/perimeterChanges';
import { PropertyInfoScreen } from '../../workflow/PropertyInfoScreen';
import { changeCompany, changeProject, changePropertyInfo, goTo } from '../appState';
import { leavePropertyInfo } from '../mapActions';
import { usePolygon } from '../openProject/usePolygon';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  return (
    <PropertyInfoScreen
      info={app.value.project.propertyInfo}
      measuredAreaM2={usePolygon(app.value)?.area ?? 0}
      companyInfo={app.value.companyInfo}
      onChange={(info) => app.update((state) => changePropertyInfo(state, info))}
      onCompanyChange={(company) => app.update((state) => changeCompany(state, company))}
      onNext={() => {
        changeProject(app, matchConfrontantesToRing);
        goTo(app, 'confrontantes');
      }}
      onBack={() => leavePropertyInfo(app)}
    />
  );
}
