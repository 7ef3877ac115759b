import { joinWords } from '../../core/format';
import { sidesOf } from '../../core/geometry/ring';
import type { CompanyInfo, ConfrontanteList, ParsedData, PropertyInfo } from '../../core/records';
import { logClientError } from '../../platform/errorLog';
import { recordToolUsage } from '../../platform/usageLog';
import { beginProject, type OpenProject, toSavedProject } from '../../project/openProject';
import {
  deleteProject,
  isProjectStored,
  loadProject,
  newProjectId,
  removeProjectLocally,
  saveProject,
} from '../../project/projectStore';
import type { ParcelInfo, ProjectMeta, SavedProject } from '../../project/savedProject';
import { describeGround } from './lotGround';
import { createNeighbourFinder, createOuterNeighbourFinder, type TractSide } from './lotNeighbours';
import { cleanLotRing, type NamedLot } from './lots';
import { asEdit, findFormerLots, findLotProject, isEdited, renewLots, setApart } from './renewLots';
import { type FrontLine, segmentOnRoad } from './roadLots';
import { createRingSurveyor, type TractOutline } from './tractCorners';

/** A lot ready to become a project. */
export interface LotDraft {
  index: number;
  label: string;
  areaM2: number;
  color: string;
  parsedData: ParsedData;
  propertyInfo: PropertyInfo;
  confrontantes: ConfrontanteList;
}

/** What is known of a divided tract. */
export interface Tract extends TractOutline {
  propertyInfo: PropertyInfo;
  /** With the neighbours that were filled in for it. */
  sides?: readonly TractSide[];
}

/**
 * The lots that have an outline, each with its neighbours as far as the division knows them, and with what the tract's
 * property information says of owner, place and technician.
 */
export function buildLotDrafts(
  lots: readonly NamedLot[],
  tract: Tract,
  road: FrontLine | undefined,
  toSurvey = createRingSurveyor(tract),
): LotDraft[] {
  const outlined = lots.map((lot) => ({ ...lot, outline: cleanLotRing(lot.ring) }));
  const findNeighbours = createNeighbourFinder(outlined.map(({ outline }) => outline));
  const findOuterNeighbour = createOuterNeighbourFinder(tract.sides ?? []);
  const parentName = tract.propertyInfo.nomeImovel.trim();
  return outlined.flatMap(({ areaM2, color, name, outline }, index) => {
    if (outline.length < 3) return [];
    return {
      index,
      label: name,
      areaM2,
      color,
      parsedData: toSurvey(outline),
      propertyInfo: {
        ...tract.propertyInfo,
        nomeImovel: parentName ? `${parentName} — ${name}` : name,
        matricula: '',
        areaDeclared: '',
      },
      confrontantes: sidesOf(outline).map(([from, to], side) => {
        if (road && segmentOnRoad(from, to, road)) return 'Estrada / via de acesso';
        const neighbours = findNeighbours(index, side).flatMap((other) => lots[other]?.name ?? []);
        return joinWords(neighbours) || findOuterNeighbour(from, to);
      }),
    };
  });
}

/** The survey with its whole ring as the perimeter. */
export function beginRingProject(
  parsedData: ParsedData,
  origin: ProjectMeta['origin'],
  propertyInfo: PropertyInfo,
): OpenProject {
  const project = beginProject(parsedData, origin);
  const points = project.parsedData!.points;
  return {
    ...project,
    selectedIds: new Set(points.map(({ id }) => id)),
    orderedVertices: points,
    propertyInfo,
  };
}

interface Subdivision {
  tract: Tract;
  lots: readonly NamedLot[];
  road: FrontLine | undefined;
  companyInfo: CompanyInfo;
}

type SavedSubdivision = { ok: true; parentId: string } | { ok: false; message?: string };

const untitledTract = 'Área subdividida';

/**
 * Saves a project for each lot and one for the tract: all of them, or none when the device has no room. Lots that have
 * theirs keep it, with all that was changed in it.
 */
export function saveSubdivisionProjects(subdivision: Subdivision): SavedSubdivision {
  recordToolUsage('satellite', 'land_division_apply', 'apply', {
    label: 'Aplicar divisao',
    metadata: { parcels: subdivision.lots.length, front: subdivision.road !== undefined },
  });
  return saveSubdivision(subdivision);
}

function saveSubdivision({ tract, lots, road, companyInfo }: Subdivision): SavedSubdivision {
  const toSurvey = createRingSurveyor(tract);
  const drafts = buildLotDrafts(lots, tract, road, toSurvey);
  if (drafts.length < 2) return { ok: false };

  const now = Date.now();
  const outline = toSurvey(tract.ring);
  const former = findFormerLots(outline.points, drafts);
  const parentId = former.parent?.id ?? newProjectId();
  const renewed = renewLots(
    former,
    drafts.map((draft) => toLotRecord(draft, companyInfo, now, parentId)),
  );
  const parent: SavedProject = {
    ...(former.parent && isEdited(former.parent)
      ? asEdit(former.parent)
      : toTractRecord(tract, outline, { id: parentId, createdAt: now }, companyInfo)),
    subdivision: { childIds: renewed.lots.map(({ id }) => id), appliedAt: now },
  };
  const changed = renewed.lots.filter((lot) => !former.lots.includes(lot));
  if (!saveAllOrNone([...changed, ...renewed.replaced.filter(isEdited).map(setApart), parent])) {
    logClientError('storage: aplicar subdivisão falhou (cota do localStorage?)');
    return {
      ok: false,
      message:
        'Não foi possível salvar todas as parcelas (armazenamento cheio). Exclua projetos antigos em "Abrir projeto" e tente de novo.',
    };
  }
  for (const lot of renewed.replaced) if (!isEdited(lot)) deleteProject(lot.id);
  return { ok: true, parentId };
}

/** As it was made: nothing was edited in it yet. */
function toRecord(
  project: OpenProject,
  meta: Partial<ProjectMeta> & Pick<ProjectMeta, 'createdAt'>,
  companyInfo: CompanyInfo,
  step: string,
): SavedProject {
  const begun = { ...project, meta: { ...project.meta!, ...meta } };
  return { ...toSavedProject(begun, companyInfo, step)!, updatedAt: meta.createdAt };
}

function toTractRecord(
  { propertyInfo, ring, sides = [] }: Tract,
  outline: ParsedData,
  meta: Pick<ProjectMeta, 'id' | 'createdAt'>,
  companyInfo: CompanyInfo,
) {
  const ownName = propertyInfo.nomeImovel.trim();
  const nomeImovel = ownName || untitledTract;
  const findOuterNeighbour = createOuterNeighbourFinder(sides);
  const project = {
    ...beginRingProject(outline, 'satellite', { ...propertyInfo, nomeImovel }),
    confrontantes: sidesOf(ring).map(([from, to]) => findOuterNeighbour(from, to)),
  };
  return toRecord(project, { ...meta, name: nomeImovel, autoName: ownName === '' }, companyInfo, 'result');
}

function toLotRecord(draft: LotDraft, companyInfo: CompanyInfo, createdAt: number, parentId?: string) {
  const { parsedData, propertyInfo, confrontantes } = draft;
  const project = { ...beginRingProject(parsedData, 'subdivision', propertyInfo), confrontantes };
  return toRecord(
    project,
    { createdAt, parentId, parcel: describeParcel(draft) },
    companyInfo,
    'property-info',
  );
}

export const describeParcel = ({ index, label, areaM2, color, parsedData }: LotDraft): ParcelInfo => ({
  index,
  label,
  areaM2,
  color,
  ground: describeGround(parsedData.points),
});

/** The project that one of the lots has already, with the corners and neighbours that it got since. */
export function renewLotProject(subdivision: Subdivision, draft: LotDraft): SavedProject | undefined {
  const saved = findLotProject(draft);
  if (!saved) return undefined;
  if (saved.parentId && isProjectStored(saved.parentId)) {
    // Its neighbours are called otherwise, too.
    saveSubdivision(subdivision);
  } else {
    const fresh = toLotRecord(draft, subdivision.companyInfo, Date.now());
    const [renewed] = renewLots({ lots: [saved] }, [fresh]).lots;
    if (renewed !== saved) saveProject(renewed!);
  }
  return loadProject(saved.id) ?? saved;
}

function saveAllOrNone(projects: readonly SavedProject[]): boolean {
  const before = projects.map(({ id }) => loadProject(id));
  const refused = projects.findIndex((project) => !saveProject(project));
  for (const [i, { id }] of projects.slice(0, Math.max(0, refused)).entries()) {
    const former = before[i];
    // New ones never left the device, so the cloud has nothing to delete.
    if (former) saveProject(former);
    else removeProjectLocally(id);
  }
  return refused < 0;
}
