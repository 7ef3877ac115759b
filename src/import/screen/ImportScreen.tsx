/*
 * Shows one step of an import at a time, picked from the state that useImport holds: with no
 * result the file picker, otherwise the column mapping, the list of CAD lots, a question about
 * sheets or parcels, or the preview. Answers go back through the reader's methods, and the next
 * result decides the next view, so no step counter is kept here. A visit to the satellite map
 * packs result and choice into a CheckedImport, and handing that back as the checked prop starts
 * the screen from it.
 */
import { useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { countOf } from '../../core/format/format';
import type { ParsedData } from '../../core/records';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { Card } from '../../ui/Card';
import type { CoordinateSystemChoice } from '../../ui/fields/CoordinateSystemFields';
import { focusHeading } from '../../ui/focus';
import type { CadParcelOption, ImportResult } from '../results';
import { ChoiceList, type ChoiceOption } from './ChoiceList';
import { ColumnMappingForm } from './ColumnMappingForm';
import { FilePicker } from './FilePicker';
import { ImportFrame } from './ImportFrame';
import { ImportPreview } from './ImportPreview';
import { LotChooser, type SendLotsToSatellite } from './LotChooser';
import { keepLastSystem } from './systemQuestion';
import { useImport } from './useImport';

/** The preview or list of lots that the user leaves to look at them on the map. */
export interface CheckedImport {
  result: ImportResult;
  choice: CoordinateSystemChoice;
  /** Read again for the lot that is chosen. */
  file?: File;
}

interface ImportScreenProps {
  /**
   * Absent on a fresh import; useImport takes it as its starting point.
   */
  checked?: CheckedImport;
  onImported: (parsedData: ParsedData) => void;
  /**
   * Each optional callback also acts as a switch: it is passed on as undefined when absent, and
   * LotChooser, for one, then leaves out its satellite card.
   */
  onBack?: () => void;
  onSatelliteDraw?: () => void;
  onSendToSatellite?: (parsedData: ParsedData, checked: CheckedImport) => void;
  onSendCadParcelsToSatellite?: (
    lots: CadParcelOption[],
    coordinateSystem: string,
    fileName: string,
    checked: CheckedImport,
  ) => void;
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
  const { isBusy, error, result, file, ...reader } = useImport(checked);
  // The earlier choice belongs to one result only, so the two are compared by reference. As soon
  // as another file or another part has been read, the objects differ and the old zone is not
  // offered for the new data.
  const choiceBefore = result === checked?.result ? checked?.choice : undefined;

  // Each view is read from its top, which may ask for the zone.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so a new view never flashes at the old
    // scroll position. Focus moves only when there is a result; the picker scrolls to the top but
    // leaves the focus alone.
    window.scrollTo(0, 0);
    if (result) focusHeading();
  }, [result]);

  // While a result is showing, the picker is not mounted and fileInput.current is null. flushSync
  // makes React render the picker within this call, so the ref is filled by the time click() runs;
  // an ordinary state update would render too late. A falsy return from discardResult means the
  // dialog is not opened.
  const chooseAnother = () => {
    // The file dialog belongs to the picker, which has to be back on screen first.
    if (flushSync(reader.discardResult)) fileInput.current?.click();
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

  // The order of these checks matters: each early return assumes that the ones above did not
  // apply, and the preview at the end takes whatever is left.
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
    // Defined inside this branch because it closes over the result and file on screen. The whole
    // result travels with the lots, so the same list can be shown again after the map.
    const sendLots: SendLotsToSatellite = (lots, coordinateSystem, choice) => {
      recordToolUsage('import', 'cad_parcels_to_satellite', 'open', {
        label: 'Ver lotes do CAD no satélite',
        metadata: { lotes: lots.length },
      });
      // Done before the hand-over, since the callback may take this screen away.
      keepLastSystem(choice);
      onSendCadParcelsToSatellite?.(lots, coordinateSystem, file?.name || 'Loteamento', {
        result,
        choice,
        file,
      });
    };
    return (
      <LotChooser
        result={result}
        choiceBefore={choiceBefore}
        isBusy={isBusy}
        onChoose={(lotId) => reader.importChoice('cadParcel', lotId)}
        onSendToSatellite={onSendCadParcelsToSatellite && sendLots}
        onChooseAnother={chooseAnother}
        onBack={onBack}
      />
    );
  }

  // Sheets and PDF parcels need the same kind of answer, so both share one view, and
  // question.choice tells the reader which kind the chosen value belongs to.
  const question = findPartQuestion(result);
  if (question) {
    return (
      <ImportFrame subtitle={question.subtitle} onBack={onBack}>
        <Card title={question.title}>
          <p>{question.text}</p>
        </Card>
        <ChoiceList
          options={question.options}
          isBusy={isBusy}
          busyLabel={question.busyLabel}
          onChoose={(value) => reader.importChoice(question.choice, value)}
          onChooseAnother={chooseAnother}
        />
      </ImportFrame>
    );
  }

  // Nothing is left to ask. What goes to the map is the completed result that the preview hands
  // over, not the one rendered here, and no file goes with it because no lot remains to be read.
  return (
    <ImportPreview
      result={result}
      choiceBefore={choiceBefore}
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

/**
 * The choice and the value of the picked option go together to importChoice, so a value has
 * meaning only beside its choice.
 */
interface PartQuestion {
  choice: 'odsSheet' | 'pdfParcel';
  subtitle: string;
  title: string;
  text: string;
  busyLabel: string;
  options: ChoiceOption[];
}

/** Which part of a file the user wants, if it has several perimeters. */
export function findPartQuestion(result: ImportResult): PartQuestion | undefined {
  // Sheets are identified by their name, which is both the value and the text shown; PDF parcels
  // below have an id of their own, so two with the same name stay distinct.
  if (result.needsOdsSheetSelection) {
    return {
      choice: 'odsSheet',
      subtitle: 'Escolha o perímetro que será importado',
      title: 'A planilha possui mais de um perímetro preenchido',
      text: 'Cada perímetro será aberto como um projeto separado. Selecione qual deseja usar agora.',
      busyLabel: 'Lendo perímetro…',
      options: result.odsSheetOptions.map(({ name, pointCount, layout }) => ({
        value: name,
        name,
        detail: `${countOf(pointCount, 'vértice')} · ${layout === 'sigef' ? 'Modelo SIGEF' : 'Planilha de pontos'}`,
      })),
    };
  }
  if (result.needsPdfParcelSelection) {
    return {
      choice: 'pdfParcel',
      subtitle: 'Escolha a parcela que será importada',
      title: 'O PDF SIGEF possui mais de uma parcela',
      text: 'Cada parcela será aberta como um projeto separado. Selecione qual deseja usar agora.',
      busyLabel: 'Lendo parcela…',
      options: result.pdfParcelOptions.map(({ id, name, pointCount }) => ({
        value: id,
        name,
        detail: `${countOf(pointCount, 'vértice')} · Memorial SIGEF`,
      })),
    };
  }
  return undefined;
}
