/*
 * Puts the exports of a finished survey on one screen: a checklist of gaps, the complete ZIP,
 * single documents and the cards for SIGEF and the Memorial Premium. The SIGEF answers are held
 * here once, so that the spreadsheet card edits the same values that the memorial card, the ZIP
 * and the checklist read. Together with the document context they give one SIGEF state, which
 * feeds both SIGEF cards and the checklist's lines. A card that lacks something calls back to the
 * screen, which brings the checklist into view, and a line there can lead on to the field to fill.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { nameProperty } from '../../core/memorial/propertyInfo';
import { emptySigefData, type PhotoMap, type PropertyInfo, type SigefData } from '../../core/records';
import { ExportAlert, ExportStatus } from '../../delivery/exportFeedback';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/drawing/icons';
import { Progress } from '../../ui/Notice';
import { WizardScreen } from '../../ui/WizardScreen';
import { type ExportProject, useDocumentContext } from '../exportProject';
import { completePackage } from '../packages/deliveryPresets';
import { PackageNotes } from '../packages/PackageNotes';
import { type PackageZip, usePackageZip } from '../packages/usePackageZip';
import { describeSigefState, type PendingItem } from '../sigef/sigefRequirements';
import { DocumentRows, ExportHeading } from './DocumentRows';
import { ExportChecklist, type MissingLine } from './ExportChecklist';
import styles from './ExportScreen.module.css';
import { recordExportUse, recorded } from './exportUses';
import { MemorialPremiumCard } from './MemorialPremiumCard';
import { MemorialSigefCard } from './MemorialSigefCard';
import { SigefOdsCard, sigefFieldId } from './SigefOdsCard';

/** Where the buttons lead. One without a way isn't shown. */
interface ExportWays {
  onOpenAccount?: () => void;
  onPhotoReport?: () => void;
  onDeliveryPackage?: () => void;
  onEditConfrontantes?: () => void;
  /** To a field of the form about the property. */
  onEditInfo?: (field: keyof PropertyInfo) => void;
  onReturnToSatellite?: () => void;
  onBack: () => void;
  onHome: () => void;
}

/**
 * Photos may be left out here although ExportProject carries them; the screen then fills in an
 * empty map, so the code below needs no check for undefined.
 */
interface ExportScreenProps extends Omit<ExportProject, 'photos'>, ExportWays {
  photos?: PhotoMap;
  initialSigefProvided?: SigefData;
  onSigefProvided?: (data: SigefData) => void;
  /** Its corners were traced on the map, and so will the next lot's. */
  isTraced?: boolean;
}

/** Those that the card of the spreadsheet asks for. */
const sigefFields = ['cns', 'metodoPosicionamento', 'tipoLimite'] as const;

/**
 * One shared map, because a default made inside the component would be a new object on each render
 * and would count as a change for whatever compares photos by identity.
 */
const noPhotos: PhotoMap = new Map();

/** Every document of the finished survey: all in one ZIP, or one by one. */
export function ExportScreen(props: ExportScreenProps) {
  const { polygon, info, parsedData, companyInfo, memorial, photos = noPhotos } = props;
  const [sigef, changeSigef] = useSigefData(props.initialSigefProvided, props.onSigefProvided);
  // A new object on each render, while the values in it keep their identity. Whatever memoizes on
  // the project must therefore compare its fields and not the object.
  const project: ExportProject = { polygon, info, parsedData, companyInfo, memorial, photos };
  const coordinateSystem = parsedData.info.coordinateSystem;
  const vertexCount = polygon.vertices.length;

  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, when the screen opens
  useEffect(() => {
    // The numbers are those of the first render; vertices or photos that change later are not
    // logged again.
    recordExportUse('open', { vertices: vertexCount, photos: photos.size });
  }, []);

  const context = useDocumentContext(project);
  // Depends on the identity of the answers, so an edit has to put a new object in place. Changing
  // a field inside the old one would leave both cards and the checklist with an outdated state.
  const sigefState = useMemo(() => describeSigefState(context, sigef), [context, sigef]);
  const checklistRef = useRef<HTMLElement>(null);
  const showMissing = () => {
    // The first details element inside the checklist is taken for the SIGEF part, so one placed
    // ahead of it there would be opened in its stead.
    const ofSigef = checklistRef.current?.querySelector('details');
    // Unfolded before the scroll, so that the lines to fill are already laid out when they come
    // into view.
    if (ofSigef) ofSigef.open = true;
    // What all documents lack stands in the checklist itself.
    const list = ofSigef ?? checklistRef.current;
    list?.scrollIntoView({ block: 'start' });
    // Focus goes to whichever summary or button comes first in the markup, so that keyboard users
    // go on from there. Without preventScroll the browser might shift the position that was just
    // set.
    list?.querySelector<HTMLElement>('summary, button')?.focus({ preventScroll: true });
  };

  const zip = usePackageZip();
  // Wrapped again on each render, so a click packs the answers and photos of the latest render and
  // not those from when the screen opened.
  const downloadAll = recorded(
    'downloadAll',
    () => zip.start({ ...project, pkg: completePackage, sigefProvided: sigef }),
    { photos: photos.size },
  );

  return (
    <WizardScreen
      title="Exportar Documentos"
      subtitle={`${nameProperty(info)} — ${vertexCount} vértices`}
      onBack={recorded('goBack', props.onBack)}
      aside={
        props.onOpenAccount && (
          <Button variant="quiet" onClick={recorded('openAccount', props.onOpenAccount)}>
            Conta
          </Button>
        )
      }
      footer={
        <PackageFooter
          zip={zip}
          onDownload={downloadAll}
          onReturnToSatellite={props.onReturnToSatellite}
          isTraced={props.isTraced}
        />
      }
    >
      <ExportChecklist
        polygon={polygon}
        info={info}
        coordSystem={coordinateSystem}
        onEditConfrontantes={props.onEditConfrontantes}
        onEditInfo={props.onEditInfo}
        ofSigef={listSigefLines(sigefState.missing, props.onEditInfo)}
        ref={checklistRef}
      />
      <PackageNotes outcome={zip.outcome} />
      <ExportAlert title="Pacote Completo ZIP" job={zip.job} />
      {props.onDeliveryPackage && <DeliveryPackageLink onOpen={props.onDeliveryPackage} />}
      {props.onPhotoReport && (
        <Button
          block
          icon={<Icon name="camera" size={20} />}
          onClick={recorded('managePhotos', props.onPhotoReport, { photos: photos.size })}
        >
          {photos.size > 0 ? `Gerenciar Fotos (${photos.size})` : 'Adicionar Fotos aos Vértices'}
        </Button>
      )}

      <DocumentRows project={project} />

      <ExportHeading>SIGEF</ExportHeading>
      <SigefOdsCard
        {...project}
        context={context}
        sigef={sigef}
        state={sigefState}
        onChange={changeSigef}
        onShowMissing={showMissing}
      />
      <ExportHeading>Memorial SIGEF</ExportHeading>
      <MemorialSigefCard
        info={info}
        context={context}
        sigef={sigef}
        state={sigefState}
        onShowMissing={showMissing}
      />
      <ExportHeading>Memorial Premium</ExportHeading>
      <MemorialPremiumCard
        polygon={polygon}
        info={info}
        coordSystem={coordinateSystem}
        companyInfo={companyInfo}
      />
      <PrintingHelp />
      <Button block onClick={recorded('beginAnew', props.onHome)}>
        Novo Projeto
      </Button>
    </WizardScreen>
  );
}

/** The fields by the keys under which documents ask for them. */
const infoFields: Record<string, keyof PropertyInfo> = {
  cpfCnpj: 'cpfCnpj',
  crea: 'crea',
  art: 'art',
  municipio: 'municipio',
  uf: 'uf',
};
/** The checklist names these already, for all documents. */
const ofAllDocuments = ['nomeImovel', 'proprietario', 'matricula', 'rt', 'confrontantes'];

/** What only the SIGEF documents lack, each with the way to its field in the form about the property or on this screen. */
function listSigefLines(
  missing: readonly PendingItem[],
  onEditInfo: ExportWays['onEditInfo'],
): MissingLine[] {
  // Sorts each item by its key: known to the checklist, a field of the property form, or a field
  // of the spreadsheet card. An item without a key fits none of these and becomes a line of text
  // without an action.
  return missing.flatMap(({ text, key = '' }) => {
    // The empty array makes flatMap drop the item, so 'matricula', for one, isn't listed a second
    // time.
    if (ofAllDocuments.includes(key)) return [];
    const infoField = infoFields[key];
    // Compared by prefix, so a key that goes on after the field's name still leads there:
    // 'tipoLimite' and a longer key such as 'tipoLimite-2' both find the field tipoLimite.
    const ownField = sigefFields.find((name) => key.startsWith(name));
    // When the screen was given no onEditInfo, onFill is undefined and the line just tells what is
    // lacking.
    if (infoField) return { text, onFill: onEditInfo && (() => onEditInfo(infoField)) };
    // The field belongs to another card, out of reach of a ref here, so it is looked up at the
    // click by the id that both sides build with sigefFieldId. If no element has that id, nothing
    // happens.
    return { text, onFill: ownField && (() => document.getElementById(sigefFieldId(ownField))?.focus()) };
  });
}

/** The answers for SIGEF. When the project gets others meanwhile, as from another window, these count. */
function useSigefData(
  ofProject: SigefData = emptySigefData,
  onChange?: (data: SigefData) => void,
): [data: SigefData, change: (data: SigefData) => void] {
  const [data, setData] = useState(ofProject);
  // Remembers which object of the project was adopted last, since data moves away from it with the
  // user's edits.
  const [taken, setTaken] = useState(ofProject);
  // Compared by identity and set while rendering, so React renders again before the cards are
  // shown with the old answers. The project must keep passing the same object while nothing has
  // changed: an equal copy of older answers would overwrite the edits. For the same reason the
  // default is a constant, as a new object per call would never match and the rendering would not
  // settle.
  if (taken !== ofProject) {
    setTaken(ofProject);
    setData(ofProject);
  }
  const change = (next: SigefData) => {
    // Stored here at once, so the fields follow the typing even when nobody listens for changes.
    // If the listener stores this object and hands it back, the check above adopts it and the
    // answers stay as they are.
    setData(next);
    onChange?.(next);
  };
  return [data, change];
}

interface PackageFooterProps {
  zip: PackageZip;
  onDownload: () => void;
  /**
   * This and isTraced must be passed even when undefined, so the compiler objects to a caller that
   * leaves them out.
   */
  onReturnToSatellite: (() => void) | undefined;
  isTraced: boolean | undefined;
}

/** The complete package, and the way back to the map for the next lot. */
function PackageFooter({ zip, onDownload, onReturnToSatellite, isTraced }: PackageFooterProps) {
  // Progress and status share one place: the bar stands there while the package is built, and the
  // state of the job before and after.
  return (
    <>
      {zip.isWorking ? (
        <Progress label="Montando o pacote completo" value={zip.progress} />
      ) : (
        <ExportStatus state={zip.job.state} />
      )}
      <Button
        variant="primary"
        block
        icon={<Icon name="package" size={20} />}
        isBusy={zip.isWorking}
        onClick={onDownload}
      >
        {zip.isWorking ? 'Gerando documentos…' : 'Baixar Pacote Completo ZIP'}
      </Button>
      {onReturnToSatellite && (
        <Button variant="quiet" block onClick={recorded('returnToMap', onReturnToSatellite)}>
          🛰 Voltar ao satélite{isTraced && ' (próximo lote)'}
        </Button>
      )}
    </>
  );
}

/**
 * Leads to the packages made up for one recipient, next to the complete one in the footer. The
 * screen leaves it out when it has no way to that choice.
 */
function DeliveryPackageLink({ onOpen }: { onOpen: () => void }) {
  return (
    <button type="button" className={styles.wide} onClick={recorded('choosePackage', onOpen)}>
      <Icon name="package" size={28} />
      <span>
        <strong>Pacote de Entrega</strong>
        <small>Só o que pede o cliente, o cartório, a perícia ou o SIGEF</small>
      </span>
      <Icon name="chevron-left" size={20} className={styles.onward} />
    </button>
  );
}

/**
 * The browser folds this by itself, so it needs no state. showMissing searches only within the
 * checklist and therefore never opens this element by mistake.
 */
function PrintingHelp() {
  return (
    <details className={styles.help}>
      <summary>Como salvar um HTML como PDF</summary>
      <ol>
        <li>Baixe o HTML da planta ou do Memorial SIGEF/INCRA</li>
        <li>Abra no navegador</li>
        <li>Use Ctrl+P ou "Imprimir" no menu → "Salvar como PDF"</li>
      </ol>
    </details>
  );
}
