/*
 * Times five operations of the project store (save, open, rename, list and count) on 200 projects
 * of 40 points and one of 2,000. A scope of its own is set first, the store is filled, and each
 * operation goes through measure() to become one result with its limit. The operations share what
 * is stored, so their order matters: the large project has to be saved before it can be opened,
 * renamed or counted in the list. The projects are removed and the earlier scope is set again at
 * the end, also when a step throws.
 */
import { emptyPropertyInfo } from '../src/core/memorial/propertyInfo';
import type { CompanyInfo, SurveyPoint } from '../src/core/records';
import { getUserScope, setUserScope } from '../src/platform/store/userScope';
import {
  countProjects,
  listProjects,
  loadProject,
  removeProjectLocally,
  renameProject,
  saveProject,
} from '../src/project/projectStore';
import type { SavedProject } from '../src/project/savedProject';
import type { Measurement } from './index';
import { quantile } from './measuring/quantile';

/**
 * Has to be set before anything is saved, because the cleanup removes every project that is listed
 * while it is the scope.
 */
const benchScope = 'bench-store';
const smallProjects = 200;

/**
 * The length includes the prefix: image('logo', 200_000) begins with 26 fixed characters and is
 * cut to 200,000 in all. What follows is random text and no picture that could be decoded; only
 * its size matters here.
 */
function image(kind: string, characters: number): string {
  let text = `data:image/png;base64,${kind}`;
  while (text.length < characters) text += Math.random().toString(36).slice(2);
  return text.slice(0, characters);
}

function makePoints(count: number): SurveyPoint[] {
  return Array.from({ length: count }, (_, index) => ({
    id: `p_${index}`,
    name: `PT-${index + 1}`,
    e: 779_338.539 + Math.random() * 5000,
    n: 9_727_050.386 + Math.random() * 5000,
    h: 120 + Math.random() * 40,
    solution: 'Fixo',
    pdop: 1.2 + Math.random(),
    hrms: Math.random() / 100,
    vrms: Math.random() / 100,
    date: '2026-12-31',
    time: '10:22:31',
    base: 'BASE-01',
  }));
}

function makeProject(id: string, pointCount: number, companyInfo: CompanyInfo): SavedProject {
  const points = makePoints(pointCount);
  return {
    id,
    name: `Fazenda Boa Vista ${id}`,
    autoName: true,
    origin: 'import',
    createdAt: Date.now(),
    updatedAt: Date.now(),
    pointCount,
    snapshot: {
      parsedData: {
        info: { name: 'Levantamento', coordinateSystem: 'SIRGAS 2000 / UTM 22S', distanceUnit: 'Metro' },
        points,
        format: 'LS7',
      },
      propertyInfo: { ...emptyPropertyInfo, nomeImovel: `Fazenda Boa Vista ${id}` },
      companyInfo,
      confrontantes: points.map((_, index) => `Confrontante ${index + 1}`),
      selectedIds: points.map((point) => point.id),
      orderedVertices: points.map((point) => ({ ...point })),
      step: 'confrontantes',
    },
  };
}

/** Milliseconds that the work takes in its quicker runs: the others also tell how busy the machine is. */
function measure(work: (run: number) => void): number {
  // The work must be synchronous, since a returned promise would not be awaited and only its start
  // would be timed.
  const times: number[] = [];
  for (let run = 0; run < 45; run += 1) {
    const start = performance.now();
    work(run);
    // The first five runs are done but not counted, as the engine may still be compiling the code;
    // 40 of the 45 times remain.
    if (run >= 5) times.push(performance.now() - start);
  }
  return quantile(times, 0.25);
}

/** The saved projects of a busy surveyor: 200 of them, and one large survey that is being worked on. */
export async function run(): Promise<Measurement[]> {
  const scopeBefore = getUserScope();
  setUserScope(benchScope);
  const company: CompanyInfo = {
    nomeEmpresa: 'Topografia Boa Vista',
    usarLogoNosDocumentos: true,
    mostrarNomeComLogo: false,
    logoDataUrl: image('logo', 200_000),
    assinaturaDataUrl: image('assinatura', 40_000),
    carimboDataUrl: image('carimbo', 150_000),
    timbreA4DataUrl: image('timbre', 400_000),
  };
  try {
    // All projects refer to the same company, whose four images come to 790,000 characters.
    for (let index = 0; index < smallProjects; index += 1) {
      if (!saveProject(makeProject(`p${index}`, 40, company))) throw new Error('The store is full.');
    }
    const large = makeProject('large', 2000, company);
    // The copy is shallow, so the points stay those of large, and only updatedAt moves on, by 0 to
    // 44 ms.
    const save = measure((index) => {
      const edited = { ...large, updatedAt: large.updatedAt + index };
      if (!saveProject(edited)) throw new Error('The store is full.');
    });
    const open = measure(() => {
      if (loadProject('large')?.snapshot.parsedData.points.length !== 2000) throw new Error('Not opened.');
    });
    const rename = measure((index) => renameProject('large', `Fazenda ${index}`));
    const list = measure(() => {
      // Expects 201, so a project with any other id in this scope makes it throw.
      if (listProjects().length !== smallProjects + 1) throw new Error('Projects are missing.');
    });
    const count = measure(() => countProjects());
    return [
      { name: 'save a project of 2,000 points', value: save, unit: 'ms', limit: 12 },
      { name: 'open a project of 2,000 points', value: open, unit: 'ms', limit: 12 },
      { name: 'rename a project of 2,000 points', value: rename, unit: 'ms', limit: 12 },
      { name: 'list 201 projects', value: list, unit: 'ms', limit: 12 },
      { name: 'count 201 projects', value: count, unit: 'ms', limit: 12 },
    ];
  } finally {
    // Removal comes before the scope is set back; the other way round it would empty the scope of
    // the caller.
    for (const project of listProjects()) removeProjectLocally(project.id);
    setUserScope(scopeBefore);
  }
}
