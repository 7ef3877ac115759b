/*
 * Turns what is drawn in the CAD editor into a DXF file, a plan PDF or the survey that the
 * memorial starts from. Both papers go through `begin`, which looks for the outline and either
 * makes the paper at once or keeps a question open; the answers to that question end in `make`.
 * The DXF takes the whole drawing and asks nothing. Handlers read `latest()` instead of the
 * rendered `state`, because several commands can run before the next render. Results of an export
 * reach the user as one text through `say`.
 */
import { useState } from 'react';
import type { CadEditorDrawing, CadEntity } from '../core/drawing/drawing';
import { encodeDxf, writeDxf } from '../core/drawing/dxfWriter';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import { emptyPropertyInfo } from '../core/memorial/propertyInfo';
import type { ParsedData, PropertyInfo } from '../core/records';
import type { RingVertex } from '../core/survey/ringVertex';
import { buildLocalSurvey, buildParsedDataFromLatLon } from '../core/survey/surveyFromRing';
import { captureProjectSatelliteImage, exportPlanPdf } from '../documents/exportPlans';
import { deliverFile, type FileDelivery } from '../platform/device/deliverFile';
import { logClientError } from '../platform/logs/errorLog';
import { failureText } from '../platform/logs/failureText';
import { beginProject } from '../project/openProject';
import type { Surface } from '../surface/surface';
import { hasCrossingSides } from './division/cutting/crossingSides';
import { addEntity, toPosition } from './drawing/cadModel';
import { type EditorState, keepKnown } from './state/editorState';
import { findOutline } from './state/findOutline';
import { hasPlaceOfOthers, lacksPlace, placeDrawing } from './state/placement';
import { type Editor, recordCadUsage } from './state/useEditor';
import { closeHandedOver, toFigure } from './tools/outlineTool';

/**
 * The name heads the question, and the refusal is said when `findOutline` finds no figure.
 */
const papers = {
  plan: { name: 'Planta', refusal: 'Feche um polígono de perímetro (≥3 pontos) para gerar a planta.' },
  memorial: { name: 'Memorial', refusal: 'Feche um polígono de perímetro (≥3 pontos) antes de concluir.' },
};

type Paper = keyof typeof papers;

/** What the user is asked before a paper is made. */
export interface PaperQuestion {
  name: string;
  figure: CadEntity;
  /** Another figure may be meant as well. */
  hasRivals: boolean;
  /** Nobody has said where on the earth it lies. */
  lacksPlace: boolean;
  /** It was drawn on an empty grid, and lies somewhere only because others beside it do. */
  hasPlaceOfOthers: boolean;
  goOn: () => void;
  /** Makes the paper with lengths, azimuths and area alone. */
  goOnWithoutPlace: () => void;
  /** Moves the figure so that its first vertex lies there, and goes on. */
  placeAt: (position: RingVertex) => void;
  cancel: () => void;
}

export interface CadOutputs {
  exportDxf: () => Promise<void>;
  exportPlan: () => void;
  goToMemorial: () => void;
  question?: PaperQuestion;
  /** What is being made, until it is there. */
  work?: string;
}

export function useCadOutputs(
  surface: Surface,
  editor: Editor,
  onMemorial: (survey: ParsedData) => void,
): CadOutputs {
  const [work, setWork] = useState<string>();
  // The figure itself isn't kept here: `findQuestion` looks it up on each render, so the question
  // follows the state. `hasRivals` is kept as it was when asked, since `begin` changes the
  // selection right after its search.
  const [asked, setAsked] = useState<{ paper: Paper; hasRivals: boolean }>();
  const { state, latest, run, say } = editor;
  const record = (toolId: string, action: string, label: string) =>
    recordCadUsage({ toolId, action, label, metadata: countDrawn(latest()) });

  const make = async (paper: Paper, { vertices }: CadEntity, hasPlace = true) => {
    const ring = vertices.map(toPosition);
    // Both builders take the same ring; the local one serves a figure without a place.
    const build = hasPlace ? buildParsedDataFromLatLon : buildLocalSurvey;
    if (paper === 'memorial') {
      // Compared by reference: the figure is the unfinished draft if it holds the very array of
      // the state. `ring` was copied before, so closing the draft doesn't touch what the memorial
      // receives.
      if (vertices === latest().draft) run(closeHandedOver);
      return onMemorial(build(ring));
    }
    // Checked for the plan alone, as the memorial has returned above.
    if (hasCrossingSides(ring)) {
      return say('Os lados do perímetro se cruzam: corrija a ordem dos vértices antes de gerar a planta.');
    }
    setWork('Gerando planta (PDF)…');
    // Failures while the plan is made come back as text, too, so the note about the work is
    // cleared after them as well.
    say(await exportCadPlanPdf(build(ring)));
    setWork(undefined);
  };

  const begin = (paper: Paper) => {
    const outline = findOutline(latest(), surface.latest());
    if (!outline) return say(papers[paper].refusal);
    const { figure, isDoubtful } = outline;
    const { drawing } = latest();
    const isPlaced = !lacksPlace(drawing, figure.vertices) && !hasPlaceOfOthers(drawing, figure.vertices);
    // No question is needed when one figure is clearly meant and has a place of its own. For
    // instance, a lone outline drawn on an empty grid is not doubtful, but lacks a place and is
    // asked about.
    if (!isDoubtful && isPlaced) return void make(paper, figure);
    // Makes the figure in question the selection, even when it is the draft, which is no entity of
    // the drawing yet. `cancel` tidies that up.
    run((before) => ({
      state: { ...before, selection: [figure.id], selectedVertex: undefined, offset: undefined },
    }));
    setAsked({ paper, hasRivals: isDoubtful });
  };

  const findQuestion = (): PaperQuestion | undefined => {
    // Once no outline is found any more, there is nothing to ask about, whatever `asked` holds.
    const figure = asked && findOutline(state, surface.latest())?.figure;
    if (!figure) return undefined;
    const { paper, hasRivals } = asked;
    const cancel = () => {
      setAsked(undefined);
      // What is being drawn can't stay selected.
      run((before) => ({ state: keepKnown(before) }));
    };
    // Builds the handler for either answer. The question is closed first, so that `make` works on
    // a state without the temporary selection.
    const goOn = (hasPlace: boolean) => () => {
      cancel();
      void make(paper, figure, hasPlace);
    };
    return {
      name: papers[paper].name,
      figure,
      hasRivals,
      lacksPlace: lacksPlace(state.drawing, figure.vertices),
      hasPlaceOfOthers: hasPlaceOfOthers(state.drawing, figure.vertices),
      goOn: goOn(true),
      goOnWithoutPlace: goOn(false),
      // The order counts: `figure` still has the vertices from before the move, so the state is
      // read again after `placeDrawing` has run. An entity is found by its id; a draft isn't among
      // the entities and gets the moved `draft` array itself, which `make` needs to recognize it.
      placeAt(position) {
        run(placeDrawing(figure.vertices, position));
        const { drawing, draft } = latest();
        const placed = drawing.entities.find(({ id }) => id === figure.id) ?? { ...figure, vertices: draft };
        surface.show(position);
        cancel();
        void make(paper, placed);
      },
      cancel,
    };
  };

  return {
    work,
    question: findQuestion(),
    // Use is recorded before the export, so refused and failed attempts count as well.
    async exportDxf() {
      record('cad_export_dxf', 'download', 'Exportar DXF AutoCAD');
      say(await exportDxfFile(latest()));
    },
    exportPlan() {
      record('cad_export_planta_pdf', 'download', 'Planta PDF pelo CAD');
      begin('plan');
    },
    goToMemorial() {
      record('cad_to_memorial', 'use', 'CAD para memorial');
      begin('memorial');
    },
  };
}

/**
 * Counts for the usage log, without any coordinates. The draft is counted in vertices, apart from
 * the entities, because it isn't one of them yet.
 */
export function countDrawn({ drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>) {
  return { entities: drawing.entities.length, draft: draft.length };
}

/** The drawing with what is being drawn as one more entity. */
export function withDraft(state: EditorState): CadEditorDrawing {
  const { drawing, draft } = state;
  // A single vertex makes no figure and is left out. Two vertices give `toFigure` false, three or
  // more give it true.
  return draft.length < 2 ? drawing : addEntity(drawing, toFigure(state, draft.length >= 3));
}

/** Answers what the user should read of it. */
export async function exportDxfFile(state: EditorState): Promise<string> {
  const drawing = withDraft(state);
  // Tested after the draft was added: two loose vertices on an empty screen can be exported, one
  // can't.
  if (drawing.entities.length === 0) return 'Desenhe algo antes de exportar.';
  // A drawing without a place gets a zone here as well, but the text below then calls its
  // coordinates provisional instead of naming it.
  const { dxf, zone } = writeDxf(drawing);
  return deliver(
    { filename: `projeto-cad-${Date.now()}.dxf`, mimeType: 'application/dxf', data: encodeDxf(dxf) },
    drawing.unplacedAt
      ? 'DXF exportado. O desenho ainda não tem lugar no terreno: as coordenadas são provisórias.'
      : `DXF exportado (UTM ${zone}).`,
  );
}

/** What the user reads of a file's way. */
async function deliver(file: FileDelivery, doneText: string): Promise<string> {
  const result = await deliverFile(file);
  // A cancelled delivery isn't told apart from a failed one: both read "Falha: " and the error.
  return result.ok ? doneText : `Falha: ${result.error}`;
}

/** The plan of an outline alone: nobody has said yet whose property it is. */
export async function exportCadPlanPdf(survey: ParsedData): Promise<string> {
  try {
    // As a project has them: the figures on the paper follow from the coordinates that it prints.
    const { points, info } = beginProject(survey, 'satellite').parsedData;
    const model = buildMemorialModel(points, []);
    // Blank apart from today's date, written the Brazilian way, such as 31/12/2030.
    const propertyInfo: PropertyInfo = {
      ...emptyPropertyInfo,
      dataLaudo: new Date().toLocaleDateString('pt-BR'),
    };
    const { coordinateSystem } = info;
    // The picture and the plan get the same model and coordinate system, so that they fit each
    // other.
    const capture = await captureProjectSatelliteImage(model, coordinateSystem);
    const data = await exportPlanPdf(model, propertyInfo, coordinateSystem, null, capture);
    // An empty file would be delivered as if it were a plan; throwing sends it to the log and the
    // general failure text.
    if (data.length === 0) throw new Error('sem conteúdo');
    // Awaited inside the `try`: if the bare promise were returned, a rejected delivery would slip
    // past the `catch`.
    return await deliver(
      { filename: `planta-${Date.now()}.pdf`, mimeType: 'application/pdf', data },
      'Planta (PDF) gerada.',
    );
  } catch (error) {
    logClientError(`planta do CAD falhou: ${failureText(error)}`);
    return 'Não foi possível gerar a planta.';
  }
}
