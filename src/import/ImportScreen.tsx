/*
 * Leads from picking a file to a preview of its points, one view at a time. Each view hangs on the
 * result that useImport holds: without one the picker shows, and a result that still lacks a
 * column mapping, a CAD lot, a sheet or a PDF parcel shows the view that asks for it. The answer
 * goes back through the functions of useImport, and the next result is sorted by the same checks.
 * Their order decides which question comes first if several flags are set. A result that passes
 * them all reaches the preview, whose callbacks hand the points to the parent.
 */
import { useLayoutEffect, useRef } from 'react';
import { countOf } from '../core/format';
import type { ParsedData } from '../core/records';
import { recordToolUsage } from '../platform/usageLog';
import { Card } from '../ui/Card';
import { focusHeading } from '../ui/focusHeading';
import { ChoiceList } from './ChoiceList';
import { ColumnMappingForm } from './ColumnMappingForm';
import type { CoordinateSystemChoice } from './CoordinateSystemFields';
import { FilePicker } from './FilePicker';
import { ImportFrame } from './ImportFrame';
import { ImportPreview } from './ImportPreview';
import { LotChooser, type SendLotsToSatellite } from './LotChooser';
import type { CadParcelOption, ImportResult } from './results';
import { useImport } from './useImport';

/** The preview that the user leaves to look at its points on the map. */
export interface CheckedImport {
  result: ImportResult;
  choice: CoordinateSystemChoice;
}

interface ImportScreenProps {
  /**
   * Its result goes to useImport at the start, and its choice to the preview as long as that same
   * result is shown.
   */
  checked?: CheckedImport;
  onImported: (parsedData: ParsedData) => void;
  onBack?: () => void;
  onSatelliteDraw?: () => void;
  onSendToSatellite?: (parsedData: ParsedData, checked: CheckedImport) => void;
  onSendCadParcelsToSatellite?: (lots: CadParcelOption[], coordinateSystem: string, fileName: string) => void;
}

export function ImportScreen({
  checked,
  onImported,
  onBack,
  onSatelliteDraw,
  onSendToSatellite,
  onSendCadParcelsToSatellite,
}: ImportScreenProps) {
  const fileInput = useRef<HTMLInputElement>(null);
  const { isBusy, error, result, fileName, ...reader } = useImport(checked?.result);

  // Each view is read from its top, which may ask for the zone.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the new view never shows at the old
    // scroll position. Without a result the focus stays where it is, as on a first visit to the
    // picker.
    window.scrollTo(0, 0);
    if (result) focusHeading();
  }, [result]);

  // The ref goes to FilePicker alone. If discardResult returns false, no dialog is opened; if the
  // input isn't there after 50 ms, the click is left out.
  const chooseAnother = () => {
    // The file dialog belongs to the picker, which has to be back on screen first.
    if (reader.discardResult()) setTimeout(() => fileInput.current?.click(), 50);
  };

  if (!result) {
    return (
      <FilePicker
        inputRef={fileInput}
        isBusy={isBusy}
        error={error}
        onFile={reader.importChosenFile}
        onSatelliteDraw={onSatelliteDraw}
        onBack={onBack}
      />
    );
  }

  if (result.needsColumnMapping) {
    return (
      <ColumnMappingForm
        result={result}
        onApply={reader.importWithMapping}
        onChooseAnother={chooseAnother}
        onBack={onBack}
      />
    );
  }

  if (result.needsCadParcelSelection) {
    const sendLots: SendLotsToSatellite = (lots, coordinateSystem) => {
      recordToolUsage('import', 'cad_parcels_to_satellite', 'open', {
        label: 'Ver lotes do CAD no satélite',
        metadata: { lotes: lots.length },
      });
      // An empty file name falls back to the generic one, too, which ?? would not do.
      onSendCadParcelsToSatellite?.(lots, coordinateSystem, fileName || 'Loteamento');
    };
    // Without a callback from the parent, the chooser gets undefined instead of sendLots, which
    // would log a use and then send nothing.
    return (
      <LotChooser
        result={result}
        isBusy={isBusy}
        onChoose={(lotId) => reader.importChoice('cadParcel', lotId)}
        onSendToSatellite={onSendCadParcelsToSatellite && sendLots}
        onChooseAnother={chooseAnother}
        onBack={onBack}
      />
    );
  }

  if (result.needsOdsSheetSelection) {
    return (
      <ImportFrame subtitle="Escolha o perímetro que será importado" onBack={onBack}>
        <Card title="A planilha possui mais de um perímetro preenchido">
          <p>Cada perímetro será aberto como um projeto separado. Selecione qual deseja usar agora.</p>
        </Card>
        <ChoiceList
          options={(result.odsSheetOptions ?? []).map(({ name, pointCount, layout }) => ({
            value: name,
            name,
            detail: `${countOf(pointCount, 'vértice')} · ${layout === 'sigef' ? 'Modelo SIGEF' : 'Planilha de pontos'}`,
          }))}
          isBusy={isBusy}
          busyLabel="Lendo perímetro…"
          onChoose={(sheet) => reader.importChoice('odsSheet', sheet)}
          onChooseAnother={chooseAnother}
        />
      </ImportFrame>
    );
  }

  if (result.needsPdfParcelSelection) {
    // The id is what importChoice gets, so parcels that share a name can still be told apart.
    return (
      <ImportFrame subtitle="Escolha a parcela que será importada" onBack={onBack}>
        <Card title="O PDF SIGEF possui mais de uma parcela">
          <p>Cada parcela será aberta como um projeto separado. Selecione qual deseja usar agora.</p>
        </Card>
        <ChoiceList
          options={(result.pdfParcelOptions ?? []).map(({ id, name, pointCount }) => ({
            value: id,
            name,
            detail: `${countOf(pointCount, 'vértice')} · Memorial SIGEF`,
          }))}
          isBusy={isBusy}
          busyLabel="Lendo parcela…"
          onChoose={(parcel) => reader.importChoice('pdfParcel', parcel)}
          onChooseAnother={chooseAnother}
        />
      </ImportFrame>
    );
  }

  // The choice made before is compared by identity: once another file or parcel has replaced the
  // result, it belongs to other points and is dropped. Sending to the satellite bundles the
  // completed result with its choice, the same shape that comes back as checked.
  return (
    <ImportPreview
      result={result}
      choiceBefore={result === checked?.result ? checked.choice : undefined}
      onImported={onImported}
      onSendToSatellite={
        onSendToSatellite &&
        ((survey, completed, choice) => onSendToSatellite(survey, { result: completed, choice }))
      }
      onChooseAnother={chooseAnother}
      onBack={onBack}
    />
  );
}
