/*
 * Lets the user pick one package preset and make its ZIP, and then shows what the result lacks.
 * The available data is worked out once for all the cards, from the photos, the survey, the SIGEF
 * answers and the document context. A tap on a card sets `selected`; its button runs
 * `generatePackage`, which hands the project and preset to the single job of `usePackageZip`. The
 * progress, outcome and alert of that job are then drawn here, while usage is recorded at each
 * step.
 */
import { useEffect, useMemo, useState } from 'react';
import { countOf } from '../../core/format/format';
import { emptySigefData, type SigefData } from '../../core/records';
import { ExportAlert } from '../../delivery/exportFeedback';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { Icon } from '../../ui/drawing/icons';
import { Chip } from '../../ui/Notice';
import { WizardScreen } from '../../ui/WizardScreen';
import { type ExportProject, useDocumentContext } from '../exportProject';
import { DeliveryPackageCard } from './DeliveryPackageCard';
import styles from './DeliveryPackageScreen.module.css';
import { findAvailableData } from './deliveryPackage';
import { type DeliveryPreset, deliveryPackagePresets } from './deliveryPresets';
import { PackageNotes } from './PackageNotes';
import { usePackageZip } from './usePackageZip';

interface DeliveryPackageScreenProps extends ExportProject {
  /**
   * Falls back to the shared `emptySigefData`. Being one constant, it keeps its identity between
   * renders and does not upset the `useMemo` below, as a literal `{}` would.
   */
  sigefProvided?: SigefData;
  onBack: () => void;
}

/** One ZIP for one kind of recipient. */
export function DeliveryPackageScreen({
  sigefProvided = emptySigefData,
  onBack,
  ...project
}: DeliveryPackageScreenProps) {
  // Undefined at first, so the screen opens with no card unfolded.
  const [selected, setSelected] = useState<DeliveryPreset>();
  // Kept apart from `selected`, so that looking at another card during or after a job does not
  // move its status there.
  const [generated, setGenerated] = useState<DeliveryPreset>();
  const zip = usePackageZip();
  const { parsedData, photos } = project;
  const context = useDocumentContext(project);
  // Depends on `photos` and `parsedData` and not on `project`, because the rest object is new at
  // every render and would defeat the memo.
  const available = useMemo(
    () => findAvailableData({ photos, parsedData }, sigefProvided, context),
    [photos, parsedData, sigefProvided, context],
  );
  const usage = {
    hasPhotos: available['has-photos'],
    hasGnss: available['has-gnss'],
    hasSigef: available['has-sigef'],
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, when the screen opens
  useEffect(() => {
    // With the empty dependency list the effect sees the values of the first render; photos that
    // come later are not in this record.
    recordToolUsage('export', 'delivery_package_page', 'open', {
      label: 'Tela Pacote de Entrega',
      metadata: { ...usage, photos: photos.size },
    });
  }, []);

  // Both records are written before the job starts, so "download" counts requests, including those
  // that then fail.
  const generatePackage = (pkg: DeliveryPreset) => {
    const toolId = `delivery_package_${pkg.id}`;
    recordToolUsage('export', toolId, 'generate', { label: `Gerar pacote ${pkg.label}` });
    recordToolUsage('export', toolId, 'download', { label: `Pacote ${pkg.label}`, metadata: usage });
    // Set together with the start, so the job's state lands on this card and the alert gets its
    // label.
    setGenerated(pkg);
    zip.start({ ...project, pkg, sigefProvided });
  };

  // All cards share `isWorking` and `progress`, but only the generated one gets the job's state;
  // the others are told `idle`. For example, after making `cliente` and opening `cartorio`, the
  // result still stands on `cliente`.
  return (
    <WizardScreen
      title="Pacote de Entrega"
      subtitle="Escolha o destino e gere os arquivos correspondentes"
      backLabel="Voltar à Exportação"
      onBack={() => {
        // Recorded before `onBack`, which hands control to the parent.
        recordToolUsage('export', 'delivery_back', 'navigate', { label: 'Voltar a exportacao' });
        onBack();
      }}
    >
      <div className={styles.status}>
        <span>Status</span>
        <Chip tone={photos.size > 0 ? 'success' : 'neutral'}>
          <Icon name="camera" size={16} />
          {photos.size > 0 ? countOf(photos.size, 'foto') : 'Sem fotos'}
        </Chip>
        <Chip tone={available['has-gnss'] ? 'info' : 'neutral'}>
          <Icon name="gnss" size={16} />
          {available['has-gnss'] ? 'Dados GNSS' : 'Sem GNSS'}
        </Chip>
      </div>
      <p>Toque no pacote para ver os arquivos incluídos</p>
      {deliveryPackagePresets.map((pkg) => (
        <DeliveryPackageCard
          key={pkg.id}
          pkg={pkg}
          selected={pkg === selected}
          available={available}
          isGenerating={zip.isWorking}
          progress={zip.progress}
          state={pkg === generated ? zip.job.state : 'idle'}
          onSelect={() => {
            recordToolUsage('export', `delivery_package_${pkg.id}`, 'select', {
              label: `Selecionar pacote ${pkg.label}`,
            });
            setSelected(pkg);
          }}
          onGenerate={() => generatePackage(pkg)}
        />
      ))}
      <PackageNotes outcome={zip.outcome} />
      <ExportAlert title={generated?.label ?? ''} job={zip.job} />
    </WizardScreen>
  );
}
