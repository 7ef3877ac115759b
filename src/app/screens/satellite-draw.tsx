/*
 * Opens the map with the work kept from before, and connects it to the project, the CAD state and
 * the lots. It waits for the kept drafts, then passes the map request from the tools state as
 * initial values. LeftWork wraps the map to ask about drawings left elsewhere, unless the map was
 * sent something to show.
 */
import { use } from 'react';
import { claimSubdivisionLayer } from '../../cad/division/divisionStore';
import { claimDrawing } from '../../cad/drawing/keptDrawing';
import { claimDrawingDraft } from '../../map/drawing/drawingDraft';
import { SatelliteMapScreen } from '../../map/SatelliteMapScreen';
import { changeTools } from '../appState';
import { LeftWork } from '../leftWork/LeftWork';
import { startMapProject } from '../mapActions';
import { openLots, sendLotToDocuments } from '../openProject/lots/lotActions';
import { findTractInfo, findTractProjectId } from '../openProject/lots/tractProject';
import { useProjectReviews } from '../openProject/useProjectReviews';
import type { StepProps } from '../stepProps';
import { leaveMap } from '../wayBack';

export function Screen({ app, persistence }: StepProps) {
  // use suspends the screen until each kept record is there, so the map never mounts without them
  // and no code below runs before.
  use(claimDrawingDraft());
  use(claimDrawing());
  use(claimSubdivisionLayer());
  const reviews = useProjectReviews(app);
  const { cad, map } = app.value.tools;
  const { layer, tool, vertices, features } = map ?? {};
  // A map that opens to show something doesn't ask about drawings of closed windows.
  const isSent = vertices !== undefined || features !== undefined;
  // Exchanging the work empties the map request and the CAD state, so neither is laid over the
  // work taken in.
  return (
    <LeftWork
      app={app}
      kinds={isSent ? [] : ['area', 'lots', 'cad']}
      onExchange={() => changeTools(app, { map: {}, cad: null })}
    >
      <SatelliteMapScreen
        initialLayer={layer}
        initialTool={tool}
        initialVertices={vertices}
        initialFeatures={features}
        onImported={(survey, review) => startMapProject(app, survey, review)}
        reviews={reviews}
        cadState={cad ?? undefined}
        onCadState={(state) => changeTools(app, { cad: state })}
        lots={{
          openAll(tract) {
            // An undefined answer means the lots were opened; a refusal goes back to the map, and
            // the project list isn't followed then.
            const refusal = openLots(app, tract);
            if (refusal === undefined) persistence.followProjectList();
            return refusal;
          },
          send(tract, index) {
            sendLotToDocuments(app, tract, index, persistence.openSavedProject);
            persistence.followProjectList();
          },
          // Both lookups read the latest state when called, not the one of this render.
          findInfo: (ring) => findTractInfo(app.latest(), ring),
          findProjectId: (ring) => findTractProjectId(app.latest(), ring),
        }}
        onBack={() => leaveMap(app)}
      />
    </LeftWork>
  );
}
