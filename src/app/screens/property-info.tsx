/*
 * Edits the property's data and the company that signs the documents. A detour, set when the user
 * came for a single field, changes the main button's label and target. Changes go straight to the
 * app state, so leaving needs no save.
 */
import type { CompanyInfo } from '../../core/records';
import { matchConfrontantesToRing } from '../../project/surveyChanges';
import { PropertyInfoScreen } from '../../workflow/PropertyInfoScreen';
import { changeCompany, changeProject, changePropertyInfo, goTo } from '../appState';
import { usePolygon } from '../openProject/usePolygon';
import type { StepProps } from '../stepProps';
import { backToExport, leavePropertyInfo } from '../wayBack';

export function Screen({ app }: Pick<StepProps, 'app'>) {
  const { project, detour } = app.value;
  // Taken at render, this stays the project for which an image was picked, even if the state has
  // moved on when the image is ready.
  const { meta } = project;
  // An image may be ready only after another project was opened, whose company is another one.
  const changeOwnCompany = (company: CompanyInfo) =>
    app.update((state) => (state.project.meta?.id === meta?.id ? changeCompany(state, company) : state));
  return (
    <PropertyInfoScreen
      info={project.propertyInfo}
      measuredAreaM2={usePolygon(app.value)?.area ?? 0}
      companyInfo={app.value.companyInfo}
      onChange={(info) => app.update((state) => changePropertyInfo(state, info))}
      onCompanyChange={changeOwnCompany}
      onNext={() => {
        // The confrontantes are matched to the ring before the step changes, so the next screen
        // finds them already matched. Without a detour that is 'confrontantes'; a detour with back
        // 'export' leads to the export.
        changeProject(app, matchConfrontantesToRing);
        goTo(app, detour?.back ?? 'confrontantes');
      }}
      nextLabel={detour ? backToExport : undefined}
      onBack={() => leavePropertyInfo(app)}
    />
  );
}
