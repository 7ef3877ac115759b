import { type ReactNode, useEffect, useState } from 'react';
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
import { ExportDownloadRow } from '../delivery/ExportDownloadRow';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import { Icon } from '../ui/icons';
import { WizardScreen } from '../ui/WizardScreen';
import { CompleteZipSection } from './CompleteZipSection';
import { ExportChecklist } from './ExportChecklist';
import styles from './ExportScreen.module.css';
import { MemorialPremiumCard, MemorialSigefCard, SigefOdsCard } from './exportCards';
import { type ExportRow, listExportRows } from './exportRows';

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
  onBack: () => void;
  onHome: () => void;
}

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
  onBack,
  onHome,
}: ExportScreenProps) {
  const [sigef, setSigef] = useState(initialSigefProvided ?? emptySigefData);
  const project = { polygon, info, parsedData, memorial, companyInfo, photos };
  const coordSystem = parsedData.info.coordinateSystem;
  const vertexCount = polygon.vertices.length;

  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, when the screen opens
  useEffect(() => {
    recordToolUsage('export', 'export_page', 'open', {
      label: 'Tela de exportacao',
      metadata: { vertices: vertexCount, photos: photos.size },
    });
  }, []);

  const makeFile = (row: ExportRow) => async (warn: (text: string) => void) => ({
    filename: sanitizeFileBase(info.nomeImovel) + row.fileEnding,
    mimeType: row.mimeType,
    data: await row.make(project, coordSystem, warn),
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
        <div className={styles.ways}>
          {onReturnToSatellite && (
            <Button
              onClick={recorded(
                'return_to_satellite_next_lot',
                'navigate',
                'Voltar ao satelite',
                onReturnToSatellite,
              )}
            >
              🛰 Voltar ao satélite (próximo lote)
            </Button>
          )}
          <Button onClick={recorded('new_project_from_export', 'navigate', 'Novo Projeto', onHome)}>
            Novo Projeto
          </Button>
        </div>
      }
    >
      <ExportChecklist
        polygon={polygon}
        info={info}
        coordSystem={coordSystem}
        onEditConfrontantes={onEditConfrontantes}
      />
      {onDeliveryPackage && (
        <button
          type="button"
          className={styles.wide}
          onClick={recorded('delivery_package', 'open', 'Pacote de Entrega', onDeliveryPackage)}
        >
          <Icon name="package" size={28} />
          <span>
            <strong>Pacote de Entrega</strong>
            <small>Cliente · Cartório · Perícia · SIGEF · Completo</small>
          </span>
          <Icon name="chevron-left" size={20} className={styles.onward} />
        </button>
      )}
      <CompleteZipSection project={project} sigef={sigef} />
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

      <Divider>ou baixe individualmente</Divider>
      <div className={styles.rows}>
        {listExportRows(photos.size).map((row) => (
          <ExportDownloadRow
            key={row.label}
            icon={row.icon}
            label={row.label}
            sub={row.sub}
            accent={row.accent}
            onDownload={makeFile(row)}
          />
        ))}
      </div>

      <Divider>SIGEF</Divider>
      <SigefOdsCard
        polygon={polygon}
        info={info}
        parsedData={parsedData}
        companyInfo={companyInfo}
        initial={initialSigefProvided}
        onChange={(data) => {
          setSigef(data);
          onSigefProvided?.(data);
        }}
      />
      <Divider>Memorial SIGEF</Divider>
      <MemorialSigefCard
        polygon={polygon}
        info={info}
        parsedData={parsedData}
        companyInfo={companyInfo}
        sigef={sigef}
      />
      <Divider>Memorial Premium</Divider>
      <MemorialPremiumCard
        polygon={polygon}
        info={info}
        coordSystem={coordSystem}
        companyInfo={companyInfo}
      />
      <section className={styles.help}>
        <h2>Como salvar como PDF</h2>
        <ol>
          <li>Baixe o arquivo HTML (Memorial ou Planta)</li>
          <li>Abra no navegador</li>
          <li>Use Ctrl+P → "Salvar como PDF"</li>
        </ol>
      </section>
    </WizardScreen>
  );
}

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
