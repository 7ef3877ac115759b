/*
 * Connects the CAD editor with tools.cad: what the editor reports is kept there, and the editor
 * starts from it when it is opened again.
 */
import { use } from 'react';
import { CadEditor } from '../../cad/CadEditor';
import { claimDrawing } from '../../cad/drawing/keptDrawing';
import { changeTools, goTo } from '../appState';
import { LeftWork } from '../leftWork/LeftWork';
import { startCadProject } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  // use() holds the render back until this promise settles, and it needs the same promise on each
  // render.
  use(claimDrawing());
  const { cad } = app.value.tools;
  return (
    <LeftWork app={app} kinds={['cad']} onExchange={() => changeTools(app, { cad: null })}>
      <CadEditor
        initialCenter={cad?.center}
        initialZoom={cad?.zoom}
        initialDrawing={cad?.drawing}
        initialDraft={cad?.draft}
        onPersist={(state) => changeTools(app, { cad: state })}
        onImported={(parsedData) => startCadProject(app, parsedData)}
        onBack={() => goTo(app, 'new-project')}
      />
    </LeftWork>
  );
}
