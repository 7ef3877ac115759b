/*
 * Describes the buttons of the row as data: each entry works out its look from the map's groups,
 * and its run hands the tap to one of them. The entries keep no state of their own, so a button
 * shows as pressed because the group that it reads says so. Entries with isShown appear only while
 * their condition holds. Where a tap switches something on or off and is recorded, the record is
 * made first, while the old state can still be read.
 */
import {
  CircleX,
  Download,
  History,
  ImagePlus,
  MapPinned,
  PackageOpen,
  PencilRuler,
  Ruler,
  Satellite,
  Scissors,
  Sun,
  WifiOff,
} from 'lucide-react';
import { isFieldMode, toggleFieldMode } from '../platform/network/fieldMode';
import { toggleDivision } from './cad/toggleDivision';
import { findMeantArea } from './drawing/meantArea';
import type { MapGroups } from './groups';
import type { MapTool } from './tool';
import { recordMapUsage } from './usage';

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
    // The text stays the same in both states; the name tells what the next tap will do.
    face: ({ network }) => ({
      text: 'Modo campo',
      name: network.fieldMode ? 'Desativar modo campo' : 'Ativar modo campo',
      title: 'Modo campo: prepara o app para uso sem internet',
      icon: WifiOff,
      isPressed: network.fieldMode,
    }),
    run() {
      // Must come before the toggle: with field mode on, this records 'disable', and after the
      // toggle it would record the opposite.
      recordMapUsage('field_mode', isFieldMode() ? 'disable' : 'enable', 'Modo campo');
      toggleFieldMode();
    },
  },
  {
    id: 'historical-imagery',
    isForReview: true,
    // Stays pressed after the timeline is closed for as long as an older picture is shown or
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
      // Called without a municipality, this closes the popup of the limits.
      reference.ibge.select();
      imagery.open();
    },
  },
  {
    id: 'current-imagery',
    isForReview: true,
    // Appears as soon as an older release is chosen, before its picture is displayed, so a load
    // under way can be left too.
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
    run({ search }) {
      recordMapUsage('offline_packages', 'open', 'Pacotes offline');
      // Opens the same search group as the first button, but at its packages.
      search.open('packages');
    },
  },
  {
    id: 'offline-satellite',
    // Compared with undefined because 0 is a download that has just begun: it has to read "0% ·
    // parar", not offer to start another.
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
    // One toggle both starts and stops the download, in step with the two faces above. Its result
    // isn't waited for.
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
    // Any one of three conditions is enough: a drawing with at least three vertices, a division
    // already being sought, or a feature as the meant area. With two vertices and neither of the
    // others, the button is hidden.
    isShown: (map) =>
      map.area.vertices.length >= 3 ||
      map.mode.sought === 'division' ||
      findMeantArea(map).kind === 'feature',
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
    // The presence of an overlay decides the text, the name and the pressed look here, and also
    // whether a tap removes or adds.
    face: ({ plan: { overlay } }) => ({
      text: overlay ? 'Tirar planta' : 'Planta',
      name: overlay ? 'Remover imagem georreferenciada' : 'Georreferenciar imagem (planta/matrícula)',
      title: 'Sobrepor uma planta/matrícula escaneada para redesenhar',
      icon: ImagePlus,
      isPressed: overlay !== undefined,
    }),
    run({ plan }) {
      // Records 'open' when the picker is asked for, whether or not the user then chooses a
      // picture.
      recordMapUsage('image_overlay', plan.overlay ? 'remove' : 'open', 'Planta sobreposta');
      if (plan.overlay) plan.remove();
      else plan.picker.current?.click();
    },
  },
];
