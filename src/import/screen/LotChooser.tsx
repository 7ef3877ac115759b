/*
 * Asks which closed lot of a CAD drawing to import, either from a list or by viewing the lots
 * together on the satellite image. LotChooser always shows the list and adds the satellite card
 * only when a handler was given and some lot has an outline. That card settles on a coordinate
 * system, checks by a trial conversion that the lots land somewhere, and only then lets them be
 * sent. The choice of system is local state until the button passes it to onSend.
 */
import { useState } from 'react';
import { countOf } from '../../core/format/format';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import {
  type CoordinateSystemChoice,
  CoordinateSystemFields,
  chosenCoordinateSystem,
  noCoordinateSystem,
} from '../../ui/fields/CoordinateSystemFields';
import { Notice } from '../../ui/Notice';
import {
  convertCadLotsToFeatures,
  hasOutline,
  isGeographicLotSet,
  isGeoreferencedLotSet,
} from '../drawing/cadLotsToFeatures';
import type { CadParcelOption, ImportResult } from '../results';
import { ChoiceList } from './ChoiceList';
import { ImportFrame } from './ImportFrame';
import { suggestNamedSystem } from './systemQuestion';
import { WarningList } from './WarningList';

export type SendLotsToSatellite = (
  lots: CadParcelOption[],
  coordinateSystem: string,
  choice: CoordinateSystemChoice,
) => void;

interface LotChooserProps {
  /**
   * Narrowed to results that wait for a lot, so the caller has to test needsCadParcelSelection
   * first.
   */
  result: Extract<ImportResult, { needsCadParcelSelection: true }>;
  /** What the user had chosen before looking at the map. */
  choiceBefore?: CoordinateSystemChoice;
  isBusy: boolean;
  onChoose: (lotId: string) => void;
  onSendToSatellite?: SendLotsToSatellite;
  onChooseAnother: () => void;
  onBack?: () => void;
}

export function LotChooser({
  result,
  choiceBefore,
  isBusy,
  onChoose,
  onSendToSatellite,
  onChooseAnother,
  onBack,
}: LotChooserProps) {
  const { cadParcelOptions: options, warnings } = result;
  // Only lots with an outline can be drawn on the map, but the list below still offers every
  // option. With 5 options of which 3 have outlines, the card speaks of 3 lots and the list has 5
  // entries.
  const lots = options.filter(hasOutline);
  return (
    <ImportFrame subtitle="Escolha o lote que será importado" onBack={onBack}>
      <Card title="O desenho tem mais de um lote fechado">
        <p>
          Cada lote segue como um projeto separado para memorial, planta e documentos. Selecione qual deseja
          usar agora.
        </p>
      </Card>
      {warnings.length > 0 && <WarningList warnings={warnings} />}
      {onSendToSatellite && lots.length > 0 && (
        <LotsOnSatellite
          result={result}
          lots={lots}
          choiceBefore={choiceBefore}
          isBusy={isBusy}
          onSend={onSendToSatellite}
        />
      )}
      <p>Ou escolha da lista:</p>
      <ChoiceList
        options={options.map(({ id, name, pointCount, areaLabel }) => ({
          value: id,
          name,
          detail: [countOf(pointCount, 'vértice'), areaLabel].filter(Boolean).join(' · '),
        }))}
        isBusy={isBusy}
        busyLabel="Lendo lote…"
        onChoose={onChoose}
        onChooseAnother={onChooseAnother}
      />
    </ImportFrame>
  );
}

const systemPlaceholders = { datum: 'Datum…', zone: 'Fuso UTM…', hemisphere: 'Hemisfério…' };

interface LotsOnSatelliteProps extends Pick<LotChooserProps, 'result' | 'choiceBefore' | 'isBusy'> {
  lots: CadParcelOption[];
  onSend: SendLotsToSatellite;
}

/**
 * The default for choiceBefore applies only when the prop is undefined, so a choice brought back
 * from the map wins over the suggestion. A system is suggested only if the file left that question
 * open.
 */
function LotsOnSatellite({
  result,
  lots,
  choiceBefore = result.needsCoordinateSystem ? suggestNamedSystem(result) : noCoordinateSystem,
  isBusy,
  onSend,
}: LotsOnSatelliteProps) {
  // The prop only seeds the state at mount; later changes to it are ignored. The hook has to stay
  // above the early return below, because React needs the same hooks on each render.
  const [choice, setChoice] = useState(choiceBefore);
  if (!isGeoreferencedLotSet(lots)) {
    return (
      <Card title="Este desenho não dá para ver no satélite">
        <p>
          As coordenadas são locais (o desenho começa no zero, sem posição no mundo), então não há como
          colocar os lotes sobre a imagem. Escolha o lote na lista abaixo, ou georreferencie o desenho no CAD
          e importe de novo.
        </p>
      </Card>
    );
  }
  // Lots in degrees have their place without a zone; the map still wants the system named.
  const ownSystem = result.coordSystem ?? (isGeographicLotSet(lots) ? 'WGS 84' : '');
  // A complete choice by the user comes first, then the system named by the file, then WGS 84 for
  // lots in degrees. For metric lots with neither a choice nor a named system this ends as an
  // empty string, which keeps the button disabled.
  const coordinateSystem = chosenCoordinateSystem(choice) ?? ownSystem;
  // The conversion is a trial run whose features are thrown away; only their number counts. It is
  // skipped while no system is known, so the warning does not appear before the user has had a
  // chance to answer.
  const areNowhere =
    coordinateSystem !== '' && convertCadLotsToFeatures(lots, coordinateSystem, '').length === 0;
  // The fields appear only when the result asks for a system. Otherwise the card goes by the
  // starting choice or the file's own system, and the button can be used at once.
  return (
    <Card title={`Ver os ${lots.length} lotes no satélite`}>
      <p>
        Todos os lotes aparecem sobre a imagem. Toque no lote que quiser para seguir o fluxo, baixar ou
        dividir.
      </p>
      {result.needsCoordinateSystem && (
        <CoordinateSystemFields
          choice={choice}
          onChange={setChoice}
          placeholders={systemPlaceholders}
          disabled={isBusy}
        />
      )}
      {areNowhere && (
        <Notice tone="warn">
          Neste sistema os lotes não têm lugar no mapa. Confira o fuso e o hemisfério; se o desenho estiver em
          coordenadas locais, escolha o lote na lista abaixo.
        </Notice>
      )}
      <Button
        block
        disabled={isBusy || !coordinateSystem || areNowhere}
        onClick={() => onSend(lots, coordinateSystem, choice)}
      >
        🛰️ Ver todos os lotes no satélite
      </Button>
    </Card>
  );
}
