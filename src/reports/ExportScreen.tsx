/*
 * Gathers the downloads of a finished survey on one screen: the complete ZIP in the footer, single
 * files in grouped rows, and cards for the SIGEF spreadsheet and the memorials. The SIGEF answers
 * are held in state here, because the spreadsheet card edits them while the SIGEF memorial card
 * and the ZIP read them. Single files are built by a factory that the rows call on download.
 * Buttons that leave the screen pass through a wrapper that logs the use first and then runs the
 * callback.
 */
import { type ComponentProps, type ReactNode, useEffect, useState } from 'react';
import { sanitizeFileBase } from '../core/fileNames';
import {
  type CompanyInfo,
  emptySigefData,
  type MemorialModel,
  type ParsedData,
  type PhotoMap,
  type PropertyInfo,
  type SigefData,
} from '../core/records';
import { isEasting } from '../core/utmRanges';
import { ExportDownloadRow } from '../delivery/ExportDownloadRow';
import { ExportAlert, ExportStatus } from '../delivery/exportFeedback';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import { Icon } from '../ui/icons';
import { Progress } from '../ui/Notice';
import { WizardScreen } from '../ui/WizardScreen';
import { completePackage, labelOf } from './deliveryPresets';
import { ExportChecklist } from './ExportChecklist';
import styles from './ExportScreen.module.css';
import { type ExportRowGroup, listExportRows } from './exportRows';
import { MemorialPremiumCard } from './MemorialPremiumCard';
import { MemorialSigefCard } from './MemorialSigefCard';
import { PackageNotes } from './PackageNotes';
import { makeProjectFile, type ProjectFileId, projectFiles } from './projectFiles';
import { SigefOdsCard } from './SigefOdsCard';
import { usePackageZip } from './usePackageZip';

/**
 * Leaving out onOpenAccount, onPhotoReport, onDeliveryPackage or onReturnToSatellite hides the
 * matching control, so the caller decides which ways out exist.
 */
interface ExportScreenProps {
  polygon: MemorialModel;
  info: PropertyInfo;
  parsedData: ParsedData;
  /** The memorial descritivo as plain text. */
  memorial: string;
  companyInfo: CompanyInfo;
  photos?: PhotoMap;
  initialSigefProvided?: SigefData;
  onSigefProvided?: (data: SigefData) => void;
  onOpenAccount?: () => void;
  onPhotoReport?: () => void;
  onDeliveryPackage?: () => void;
  onEditConfrontantes?: () => void;
  onReturnToSatellite?: () => void;
  /** Its corners were traced on the map, and so will the next lot's. */
  isTraced?: boolean;
  onBack: () => void;
  onHome: () => void;
}

/**
 * Kept outside the component so that the default is the same Map on each render. It is shared, so
 * nothing may add photos to it.
 */
const noPhotos: PhotoMap = new Map();

/** Every document of the finished survey: all in one ZIP, or one by one. */
export function ExportScreen({
  polygon,
  info,
  parsedData,
  memorial,
  companyInfo,
  photos = noPhotos,
  initialSigefProvided,
  onSigefProvided,
  onOpenAccount,
  onPhotoReport,
  onDeliveryPackage,
  onEditConfrontantes,
  onReturnToSatellite,
  isTraced = false,
  onBack,
  onHome,
}: ExportScreenProps) {
  // The prop only seeds the state. A later change of initialSigefProvided does not reach a screen
  // that is already open.
  const [sigef, setSigef] = useState(initialSigefProvided ?? emptySigefData);
  // Two bundles: the survey alone goes to the SIGEF cards, and the project adds the memorial text
  // and the photos for the ZIP and the single files.
  const survey = { polygon, info, parsedData, companyInfo };
  const project = { ...survey, memorial, photos };
  const coordinateSystem = parsedData.info.coordinateSystem;
  const vertexCount = polygon.vertices.length;

  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, when the screen opens
  useEffect(() => {
    // The numbers are those at opening. The empty dependency list keeps later changes to vertices
    // or photos from logging a second visit.
    recordToolUsage('export', 'export_page', 'open', {
      label: 'Tela de exportacao',
      metadata: { vertices: vertexCount, photos: photos.size },
    });
  }, []);

  const zip = usePackageZip();
  // Logged before the work starts, so a package that later fails is counted too.
  const downloadAll = () => {
    recordToolUsage('export', 'complete_zip', 'download', {
      label: 'Pacote completo ZIP',
      metadata: { photos: photos.size },
    });
    // Takes the SIGEF answers as they stand at the click, including edits made on this screen.
    zip.start({ ...project, pkg: completePackage, sigefProvided: sigef });
  };
  // Works in two steps: the id picks the file, and the returned function builds it when the row
  // calls it. Nothing is generated while the screen renders. The file name joins the sanitised
  // property name and the ending from projectFiles, and `warn` lets the builder report a problem
  // without failing.
  const makeFile = (id: ProjectFileId) => async (warn: (text: string) => void) => ({
    filename: sanitizeFileBase(info.nomeImovel) + projectFiles[id].ending,
    mimeType: projectFiles[id].mimeType,
    data: await makeProjectFile(id, project, warn),
  });

  return (
    <WizardScreen
      title="Exportar Documentos"
      subtitle={`${info.nomeImovel || 'Imóvel'} — ${vertexCount} vértices`}
      onBack={recorded('export_back', 'navigate', 'Voltar da exportacao', onBack)}
      aside={
        onOpenAccount && (
          <Button
            variant="quiet"
            onClick={recorded('export_account', 'open', 'Conta pela exportacao', onOpenAccount)}
          >
            Conta
          </Button>
        )
      }
      footer={
        <PackageFooter
          zip={zip}
          onDownload={downloadAll}
          onReturnToSatellite={onReturnToSatellite}
          isTraced={isTraced}
        />
      }
    >
      <ExportChecklist
        polygon={polygon}
        info={info}
        coordSystem={coordinateSystem}
        onEditConfrontantes={onEditConfrontantes}
      />
      <PackageNotes outcome={zip.outcome} />
      <ExportAlert title="Pacote Completo ZIP" job={zip.job} />
      {onDeliveryPackage && <DeliveryPackageLink onOpen={onDeliveryPackage} />}
      {onPhotoReport && (
        <Button
          block
          icon={<Icon name="camera" size={20} />}
          onClick={recorded('photo_report_manager', 'open', 'Gerenciar fotos', onPhotoReport, {
            photos: photos.size,
          })}
        >
          {photos.size > 0 ? `Gerenciar Fotos (${photos.size})` : 'Adicionar Fotos aos Vértices'}
        </Button>
      )}

      {listExportRows(photos.size, isEasting(polygon.centroid.e)).map((group) => (
        <RowGroup key={group.title} group={group} makeFile={makeFile} />
      ))}

      <Divider>SIGEF</Divider>
      <SigefOdsCard
        {...survey}
        sigef={sigef}
        onChange={(data) => {
          // The local copy updates the cards and the next ZIP; the callback then lets the owner
          // keep the same data beyond this screen. Dropping either one would let the two drift
          // apart.
          setSigef(data);
          onSigefProvided?.(data);
        }}
      />
      <Divider>Memorial SIGEF</Divider>
      <MemorialSigefCard {...survey} sigef={sigef} />
      <Divider>Memorial Premium</Divider>
      <MemorialPremiumCard
        polygon={polygon}
        info={info}
        coordSystem={coordinateSystem}
        companyInfo={companyInfo}
      />
      <PrintingHelp />
      <Button block onClick={recorded('new_project_from_export', 'navigate', 'Novo Projeto', onHome)}>
        Novo Projeto
      </Button>
    </WizardScreen>
  );
}

/**
 * The type is taken from the hook itself, so a change to what usePackageZip returns shows up here
 * as a type error.
 */
interface PackageFooterProps {
  zip: ReturnType<typeof usePackageZip>;
  onDownload: () => void;
  onReturnToSatellite: (() => void) | undefined;
  isTraced: boolean;
}

/** The complete package, and the way back to the map for the next lot. */
function PackageFooter({ zip, onDownload, onReturnToSatellite, isTraced }: PackageFooterProps) {
  // Progress and status share one place: the bar is shown while the package is being built, the
  // job's last state otherwise. When isTraced is false, the `&&` yields false, which React renders
  // as nothing, so the label ends after "satélite".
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
        <Button
          variant="quiet"
          block
          onClick={recorded(
            'return_to_satellite_next_lot',
            'navigate',
            'Voltar ao satelite',
            onReturnToSatellite,
          )}
        >
          🛰 Voltar ao satélite{isTraced && ' (próximo lote)'}
        </Button>
      )}
    </>
  );
}

/**
 * A plain button rather than the shared Button, since it holds a title and a line of explanation
 * between two icons.
 */
function DeliveryPackageLink({ onOpen }: { onOpen: () => void }) {
  return (
    <button
      type="button"
      className={styles.wide}
      onClick={recorded('delivery_package', 'open', 'Pacote de Entrega', onOpen)}
    >
      <Icon name="package" size={28} />
      <span>
        <strong>Pacote de Entrega</strong>
        <small>Só o que pede o cliente, o cartório, a perícia ou o SIGEF</small>
      </span>
      <Icon name="chevron-left" size={20} className={styles.onward} />
    </button>
  );
}

function PrintingHelp() {
  return (
    <section className={styles.help}>
      <h2>Como salvar um HTML como PDF</h2>
      <ol>
        <li>Baixe o HTML da planta ou do Memorial SIGEF/INCRA</li>
        <li>Abra no navegador</li>
        <li>Use Ctrl+P ou "Imprimir" no menu → "Salvar como PDF"</li>
      </ol>
    </section>
  );
}

/**
 * The handler type is read from ExportDownloadRow, so makeFile has to match whatever that row
 * expects.
 */
interface RowGroupProps {
  group: ExportRowGroup;
  makeFile: (id: ProjectFileId) => ComponentProps<typeof ExportDownloadRow>['onDownload'];
}

/**
 * The id is taken out of each row because it serves as the key, the source of the label and the
 * choice of file. In JSX later props win: onDownload stands after the spread, so a row's own
 * fields cannot replace it.
 */
function RowGroup({ group: { title, isFolded, rows }, makeFile }: RowGroupProps) {
  const list = (
    <div className={styles.rows}>
      {rows.map(({ id, ...row }) => (
        <ExportDownloadRow key={id} label={labelOf(id)} {...row} onDownload={makeFile(id)} />
      ))}
    </div>
  );
  // Folded groups go into a details element, which starts closed. Their title becomes the summary,
  // so they need no divider.
  if (!isFolded) {
    return (
      <>
        <Divider>{title}</Divider>
        {list}
      </>
    );
  }
  return (
    <details className={styles.more}>
      <summary>{title}</summary>
      {list}
    </details>
  );
}

/**
 * Wraps a callback in a click handler. Calling it during render logs nothing; the log entry is
 * written on the click. Logging comes before run() because run may leave the screen. For example,
 * the account button logs the tool "export_account" with the action "open" and then calls
 * onOpenAccount.
 */
function recorded(
  toolId: string,
  action: string,
  label: string,
  run: () => void,
  metadata?: Record<string, unknown>,
) {
  return () => {
    recordToolUsage('export', toolId, action, { label, metadata });
    run();
  };
}

function Divider({ children }: { children: ReactNode }) {
  return <h2 className={styles.divider}>{children}</h2>;
}
