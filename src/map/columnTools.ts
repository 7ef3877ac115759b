/*
 * Describes the round buttons as data: when each tool is there, how it looks and what a press
 * does. The functions `isShown`, `face` and `run` get the map's groups handed in and keep no state
 * here, so a button's look follows from the groups of the current render. The column takes the
 * first shown tool of a place, so tools sharing a place must exclude each other; `isNavigating`
 * and `isDrawn` see to that.
 */
import {
  Camera,
  Check,
  CircleX,
  Crosshair,
  Keyboard,
  LoaderCircle,
  MapPin,
  Mountain,
  Route,
  Trash2,
  Undo2,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { captureFieldPhoto } from '../field/photos/fieldPhotos';
import { toggleMyLocation } from '../field/positionWatch';
import { canUndo, nameOfVertex } from './drawing/drawnArea';
import type { MapGroups } from './groups';
import { navigateToNearestVertex } from './modes/navigate';
import { MapLayersControl } from './registries/MapLayersControl';
import type { MapTool } from './tool';

/** A button that opens a panel of its own: the component draws both. */
interface PanelTool extends Pick<MapTool, 'id' | 'isShown' | 'isForReview'> {
  /**
   * The column tells the two sorts of tool apart by the presence of this key, so a plain `MapTool`
   * must not carry one.
   */
  Control: ComponentType<{ map: MapGroups }>;
}

const isNavigating = ({ mode }: MapGroups) => mode.current === 'navigate';
/**
 * Needs at least one corner and is false while navigating. That keeps "undo" from hiding
 * "utm-target", and "clear" from hiding "nearest-vertex", which stand second in their places.
 */
const isDrawn = (map: MapGroups) => map.area.vertices.length > 0 && !isNavigating(map);

/**
 * Round buttons at the right edge, from its foot upwards and then in the column beside it. Each has its own place, so
 * that the thumb learns it; tools that are never there together share one. A new one is a place here.
 */
export const columnPlaces: readonly (readonly (MapTool | PanelTool)[])[] = [
  [
    {
      id: 'location',
      // While a track is recorded the name stays "Minha localização" even with the location on, so
      // the button doesn't offer to stop it then.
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
      // The view is asked for at the press, not when the button is drawn, so the photo gets the
      // surface's state of that moment.
      run: ({ surface }) => void captureFieldPhoto(surface.latest()),
    },
  ],
  [
    {
      id: 'undo',
      // With no corner left the button goes, whatever `canUndo` says.
      isShown: (map) => isDrawn(map) && canUndo(map.area),
      face: () => ({ text: 'Desfazer', name: 'Desfazer último ponto', icon: Undo2, isForEachTap: true }),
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
      // The notice goes only at the confirming press, and stays while imported areas are on the
      // map.
      run({ area, features, notices }) {
        // The warning about a place may concern the drawing that is being cleared.
        if (area.isClearing && features.imported.length === 0) notices.clear('place');
        // Both presses make this same call; `isClearing` tells which of them comes next.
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
      isShown: ({ area }) => area.selected !== undefined,
      // `selected` may be undefined by its type; the name is then left out and the round button
      // falls back to its text.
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
      // Two corners enclose nothing: the profile is offered from the third on, the count at which
      // the footer's button takes an area as closed.
      isShown: ({ area }) => area.vertices.length >= 3,
      face: ({ profile, field }) => ({
        text: 'Perfil',
        name: 'Perfil de elevação e declividade do terreno',
        icon: Mountain,
        isPressed: profile.reading !== undefined,
        isSpare: field.isRecording,
      }),
      run: ({ profile, area }) => void profile.open(area.vertices),
    },
  ],
];
