/*
 * Describes the map's buttons as data: `rowTools` for the row under the header and `columnPlaces`
 * for the round buttons at the right edge. `isShown`, `face` and `run` receive the map's groups as
 * arguments, so the tables hold no state: a face is worked out from the groups, and a tap changes
 * them through `run`. `isToolShown` joins a tool's own condition with the rule for reviews. An
 * entry with a `Control` brings its own component in place of `face` and `run`.
 */
import {
  Camera,
  Check,
  CircleX,
  Crosshair,
  Download,
  History,
  ImagePlus,
  Keyboard,
  LoaderCircle,
  type LucideIcon,
  MapPin,
  MapPinned,
  Mountain,
  PackageOpen,
  PencilRuler,
  Route,
  Ruler,
  Satellite,
  Scissors,
  Sun,
  Trash2,
  Undo2,
  WifiOff,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { captureFieldPhoto } from '../field/fieldPhotos';
import { toggleMyLocation } from '../field/positionWatch';
import { isFieldMode, toggleFieldMode } from '../platform/fieldMode';
import { toggleDivision } from './cad/toggleDivision';
import { nameOfVertex } from './drawing/drawnArea';
import type { MapGroups } from './groups';
import { navigateToNearestVertex } from './modes/navigate';
import { MapLayersControl } from './registries/MapLayersControl';
import { recordMapUsage } from './usage';

/** How a button looks at the moment. */
export interface ToolFace {
  /** On the button, in a word or two. */
  text: string;
  /** What it does, for those who can't see it. */
  name?: string;
  title?: string;
  /**
   * The component itself and not an element, so the entries here settle no size or other props.
   */
  icon: LucideIcon;
  /**
   * Has to be read as "not pressed" when it is missing: 'offline-satellite' gives true while a
   * download runs and otherwise leaves it out.
   */
  isPressed?: boolean;
  /** The button deletes, or ends what runs. */
  isDanger?: boolean;
  /** The button may be left out on a low screen, where the panel of a recorded track needs the room. */
  isSpare?: boolean;
}

export interface MapTool {
  /**
   * Not the name under which usage is recorded: 'property-search' is recorded as
   * 'fundiary_lookup'.
   */
  id: string;
  /**
   * Without it the tool is there whenever no property is under review.
   */
  isShown?: (map: MapGroups) => boolean;
  /** The tool is also there while a property is reviewed through the years. */
  isForReview?: boolean;
  /**
   * Lets a test of `Control` tell the two kinds of entry in `columnPlaces` apart; without this
   * field TypeScript would refuse to read `Control` on the union.
   */
  Control?: undefined;
  face: (map: MapGroups) => ToolFace;
  run: (map: MapGroups) => void;
}

/** A button with a component of its own, such as one that opens a panel. */
interface MapToolControl extends Pick<MapTool, 'id' | 'isShown' | 'isForReview'> {
  Control: ComponentType<{ map: MapGroups }>;
}

export function isToolShown(
  { isShown, isForReview }: Pick<MapTool, 'isShown' | 'isForReview'>,
  map: MapGroups,
) {
  // `??` fills in only for a missing `isShown`, so an answer of false stands. With two vertices
  // drawn, 'undo' passes the first half, but during a review it fails the second, as it has no
  // `isForReview`.
  return (isShown?.(map) ?? true) && (isForReview || map.survey.feature === undefined);
}

/** Whether the map shows a picture of an earlier year, or is loading one. */
const isImageryOld = ({ playback, displayed }: MapGroups['imagery']) =>
  playback.targetReleaseNumber !== undefined || displayed !== undefined;

/** Buttons in the row under the header, in this order. A new one is a row here. */
export const rowTools: readonly MapTool[] = [
  {
    id: 'property-search',
    face: () => ({
      text: 'Buscar imóvel',
      name: 'Buscar imóvel CAR ou SIGEF',
      icon: MapPinned,
    }),
    run({ search }) {
      recordMapUsage('fundiary_lookup', 'open', 'Buscar imovel CAR/SIGEF');
      search.open('search');
    },
  },
  {
    id: 'field-mode',
    face: ({ network }) => ({
      text: 'Modo campo',
      name: network.fieldMode ? 'Desativar modo campo' : 'Ativar modo campo',
      title: 'Modo campo: prepara o app para uso sem internet',
      icon: WifiOff,
      isPressed: network.fieldMode,
    }),
    // Usage is recorded before the toggle because the action is named after the state that is
    // being left: with field mode on, the entry says 'disable'.
    run() {
      recordMapUsage('field_mode', isFieldMode() ? 'disable' : 'enable', 'Modo campo');
      toggleFieldMode();
    },
  },
  {
    id: 'historical-imagery',
    isForReview: true,
    // Stays pressed after the timeline is closed, for as long as an old picture is shown or
    // loading.
    face: ({ imagery }) => ({
      text: 'Históricas',
      name: 'Abrir linha do tempo de imagens históricas',
      title: 'Navegar e reproduzir imagens históricas reais no mapa',
      icon: History,
      isPressed: imagery.isOpen || isImageryOld(imagery),
    }),
    run({ imagery, features, reference }) {
      recordMapUsage('historical_imagery', 'open', 'Imagens históricas');
      // An open card would cover the timeline.
      features.select(undefined);
      reference.ibge.select();
      imagery.open();
    },
  },
  {
    id: 'current-imagery',
    isForReview: true,
    // The way back is offered as soon as a release is targeted, even before its picture is
    // displayed. The test is against undefined, so a release number of 0 would count too.
    isShown: ({ imagery }) => isImageryOld(imagery),
    face: () => ({
      text: 'Imagem atual',
      name: 'Voltar para a imagem de satélite atual',
      title: 'Restaurar o mosaico de satélite atual',
      icon: Satellite,
    }),
    run: ({ imagery }) => imagery.reset(),
  },
  {
    id: 'packages',
    face: () => ({
      text: 'Pacotes offline',
      name: 'Abrir pacotes offline',
      title: 'Baixar a área visível para usar sem internet',
      icon: PackageOpen,
    }),
    // Goes through the same `search` group as 'property-search', only with another argument, so a
    // change to `search.open` concerns both buttons.
    run({ search }) {
      recordMapUsage('offline_packages', 'open', 'Pacotes offline');
      search.open('packages');
    },
  },
  {
    id: 'offline-satellite',
    // Only undefined means that nothing is being downloaded. At 0 percent the button already reads
    // "0% · parar", and a tap reaches the same `toggle` as the one that started it, so the face
    // alone tells the user which of the two will happen.
    face: ({ field: { download } }) =>
      download.percent === undefined
        ? {
            text: 'Satélite offline',
            name: 'Baixar satélite da área visível para uso offline',
            title: 'Baixa os tiles de satélite da área visível — o mapa passa a abrir sem internet',
            icon: Download,
          }
        : {
            text: `${download.percent}% · parar`,
            name: `Parar o download do satélite (${download.percent}%)`,
            icon: CircleX,
            isPressed: true,
          },
    run: ({ field }) => void field.download.toggle(),
  },
  {
    id: 'readout',
    face: ({ field }) => ({
      text: 'UTM',
      name: 'Coordenada UTM ao vivo (SIRGAS 2000) e linha até o GPS',
      title: 'Coordenada do centro (SIRGAS 2000) + linha ligando seu GPS ao centro',
      icon: Ruler,
      isPressed: field.isReadoutOn,
    }),
    run: ({ field }) => field.toggleReadout(),
  },
  {
    id: 'sun',
    face: ({ field }) => ({
      text: 'Sol',
      name: 'Bússola e posição do sol',
      title: 'Bússola do aparelho + posição do sol (nascer/pôr, azimute)',
      icon: Sun,
      isPressed: field.isSunOpen,
    }),
    run: ({ field }) => field.toggleSun(),
  },
  {
    id: 'cad',
    face: () => ({
      text: 'Modo CAD',
      name: 'Abrir o modo CAD (todas as ferramentas) sobre o mapa',
      title:
        'Modo CAD: polígono, linha, COGO, arco, círculo, offset, aparar/estender, DXF, lotear, seleção por janela — sobre o mesmo mapa, sem trocar de página',
      icon: PencilRuler,
    }),
    run: ({ cad }) => cad.open(),
  },
  {
    id: 'division',
    // With two vertices the button is there only while the division is what `mode.sought` names;
    // from three on it is there in either case.
    isShown: ({ area, mode }) => area.vertices.length >= 3 || mode.sought === 'division',
    face: ({ division: { panel } }) => ({
      text: 'Dividir',
      name: panel ? 'Sair da divisão de área' : 'Dividir a área em partes iguais',
      title: 'Dividir a área desenhada em partes de área igual',
      icon: Scissors,
      isPressed: panel !== undefined,
    }),
    run: toggleDivision,
  },
  {
    id: 'plan',
    face: ({ plan: { overlay } }) => ({
      text: overlay ? 'Tirar planta' : 'Planta',
      name: overlay ? 'Remover imagem georreferenciada' : 'Georreferenciar imagem (planta/matrícula)',
      title: 'Sobrepor uma planta/matrícula escaneada para redesenhar',
      icon: ImagePlus,
      isPressed: overlay !== undefined,
    }),
    // `plan.overlay` decides both the recorded action and what happens. 'open' is recorded before
    // the picker is clicked, so it doesn't prove that a plan was laid on the map; while the
    // picker's ref is empty, the click is skipped without an error.
    run({ plan }) {
      recordMapUsage('image_overlay', plan.overlay ? 'remove' : 'open', 'Planta sobreposta');
      if (plan.overlay) plan.remove();
      else plan.picker.current?.click();
    },
  },
];

const isNavigating = ({ mode }: MapGroups) => mode.current === 'navigate';
/**
 * Can't be true together with `isNavigating`, which is what lets 'undo' and 'utm-target', and
 * likewise 'clear' and 'nearest-vertex', share a place. With four vertices in navigation mode only
 * the navigation tools appear; with none in another mode both places are empty.
 */
const isDrawn = (map: MapGroups) => map.area.vertices.length > 0 && !isNavigating(map);

/**
 * Round buttons at the right edge, from its foot upwards and then in the column beside it. Each has its own place, so
 * that the thumb learns it; tools that are never there together share one. A new one is a place here.
 */
export const columnPlaces: readonly (readonly (MapTool | MapToolControl)[])[] = [
  [
    {
      id: 'location',
      // The name offers to stop only while no track is being recorded; during a recording the
      // button is still pressed if the location is on, but keeps the name "Minha localização".
      // Searching changes the icon alone.
      face: ({ field: { isLocating, isSearching, isRecording } }) => ({
        text: 'Local',
        name: isLocating && !isRecording ? 'Parar localização' : 'Minha localização',
        icon: isSearching ? LoaderCircle : Crosshair,
        isPressed: isLocating,
      }),
      run: toggleMyLocation,
    },
  ],
  [
    {
      id: 'track',
      face: ({ field }) =>
        field.isRecording
          ? { text: 'Parar', name: 'Parar gravação da trilha', icon: Route, isDanger: true }
          : { text: 'Trilha', name: 'Gravar trilha (GPS)', icon: Route },
      run: ({ field }) => void field.toggleRecording(),
    },
  ],
  [{ id: 'layers', Control: MapLayersControl }],
  [
    {
      id: 'field-photo',
      face: ({ field }) => ({
        text: 'Foto',
        name: 'Marcar ponto de campo (foto + nota)',
        icon: Camera,
        // The panel of the recording has such a button too.
        isSpare: field.isRecording,
      }),
      // The view is read at the tap, not when the button was drawn, so a map that has moved since
      // then gives its present position.
      run: ({ surface }) => void captureFieldPhoto(surface.latest()),
    },
  ],
  [
    {
      id: 'undo',
      isShown: isDrawn,
      face: () => ({ text: 'Desfazer', name: 'Desfazer último ponto', icon: Undo2 }),
      run: ({ area }) => area.undo(),
    },
    {
      id: 'utm-target',
      isShown: isNavigating,
      face: () => ({ text: 'UTM', name: 'Inserir coordenada UTM', icon: Keyboard }),
      run: ({ stakeout }) => stakeout.openEntry(true),
    },
  ],
  [
    {
      id: 'clear',
      isShown: isDrawn,
      face: ({ area }) =>
        area.isClearing
          ? { text: 'Confirmar', name: 'Confirmar limpeza', icon: Check, isDanger: true }
          : { text: 'Limpar', name: 'Limpar todos os pontos', icon: Trash2 },
      run({ area, features, notices }) {
        // The warning about a place may concern the drawing that is being cleared.
        if (area.isClearing && features.imported.length === 0) notices.clear('place');
        // Reached on both taps. On the first, `isClearing` is still false and the notice above is
        // left alone; on the second the face reads "Confirmar" and the notice may go too.
        area.clear();
      },
    },
    {
      id: 'nearest-vertex',
      isShown: isNavigating,
      face: ({ stakeout }) => ({
        text: 'Próximo',
        name: 'Vértice mais próximo',
        icon: MapPin,
        isPressed: stakeout.target !== undefined,
      }),
      run: navigateToNearestVertex,
    },
  ],
  [
    {
      id: 'delete-vertex',
      // Compared with undefined because a selected value of 0 must count as a selection.
      isShown: ({ area }) => area.selected !== undefined,
      // `face` can be called without `isShown` having been asked, as far as the types know, so the
      // name has to allow for no selection.
      face: ({ area: { vertices, selected } }) => ({
        text: 'Excluir',
        name: selected === undefined ? undefined : `Excluir ${nameOfVertex(vertices, selected)}`,
        icon: CircleX,
        isDanger: true,
      }),
      run: ({ area }) => area.removeSelected(),
    },
  ],
  [
    {
      id: 'elevation',
      isShown: ({ area }) => area.vertices.length >= 3,
      face: ({ profile, field }) => ({
        text: 'Perfil',
        name: 'Perfil de elevação e declividade do terreno',
        icon: Mountain,
        isPressed: profile.reading !== undefined,
        isSpare: field.isRecording,
      }),
      // Has no check of its own for three vertices and relies on `isShown` for that. The result
      // isn't awaited.
      run: ({ profile, area }) => void profile.open(area.vertices),
    },
  ],
];
