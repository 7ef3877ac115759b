/*
 * Shows the result of the diagnosis as a wizard step: a score summary with three counts, then the
 * findings grouped by severity. The project data arrives as props, is passed whole to
 * diagnoseProject on each render, and nothing is kept in state, so the screen follows its props.
 * Control leaves only through the callbacks, and the buttons for corrections depend on the steps
 * named by the errors.
 */
import { Button } from '../../ui/Button';
import { StatCard, StatRow } from '../../ui/Card';
import { Icon } from '../../ui/drawing/icons';
import { WizardScreen } from '../../ui/WizardScreen';
import { ScoreSummary, type StatusStyle, statusColors } from '../ScoreSummary';
import styles from './DiagnosisScreen.module.css';
import { type DiagnosisStatus, diagnoseProject } from './diagnosis';
import type { DiagnosisInput, DiagnosisItem, DiagnosisSeverity } from './diagnosisCheck';

/**
 * Typed as a Record so that a new status does not compile until it has a label and colours. The
 * same holds for the marks below.
 */
const diagnosisStatusStyles: Record<DiagnosisStatus, StatusStyle> = {
  ready: { label: 'Pronto para exportar', ...statusColors.good },
  attention: { label: 'Atenção — revise os avisos', ...statusColors.attention },
  fix: { label: 'Corrija os problemas primeiro', ...statusColors.bad },
};

const severityMarks: Record<DiagnosisSeverity, string> = { error: '✗', warning: '!', ok: '✓' };

/**
 * Extends the input of the diagnosis, so that whatever remains after the callbacks are taken out
 * of the props can be handed to diagnoseProject as it is.
 */
interface DiagnosisScreenProps extends DiagnosisInput {
  onBack: () => void;
  onContinue: () => void;
  onFixInfo: () => void;
  onFixVertices: () => void;
  /**
   * Without this callback the button for the GNSS report is not shown.
   */
  onGnssReport?: () => void;
}

/** What is still missing or doubtful before the documents are made. The way on is always open. */
export function DiagnosisScreen({
  onBack,
  onContinue,
  onFixInfo,
  onFixVertices,
  onGnssReport,
  ...project
}: DiagnosisScreenProps) {
  const { score, status, errors, warnings, approved, clearance } = diagnoseProject(project);
  // Looks at errors only. Several errors for the same step still give a single button.
  const hasErrorAt = (step: DiagnosisItem['mendAt']) => errors.some(({ mendAt }) => mendAt === step);
  const look = diagnosisStatusStyles[status];
  return (
    <WizardScreen
      title="Diagnóstico Técnico"
      subtitle="Análise automática antes da exportação"
      onBack={onBack}
      footer={
        <>
          <Button variant="primary" block onClick={onContinue}>
            Continuar para exportação →
          </Button>
          <div className={styles.otherWays}>
            {onGnssReport && <Button onClick={onGnssReport}>Ver Relatório GNSS</Button>}
            {hasErrorAt('order-vertices') && <Button onClick={onFixVertices}>Ir para a ordenação</Button>}
            {hasErrorAt('property-info') && <Button onClick={onFixInfo}>Corrigir informações</Button>}
          </div>
        </>
      }
    >
      <ScoreSummary score={score} status={look} badge={look.label}>
        <StatRow>
          <StatCard label="Problemas" value={errors.length} color="var(--red)" />
          <StatCard label="Avisos" value={warnings.length} color="var(--amber)" />
          <StatCard label="Aprovados" value={approved.length} color="var(--green)" />
        </StatRow>
      </ScoreSummary>
      <DiagnosisGroup label="Corrigir" items={errors} />
      <DiagnosisGroup label="Atenção" items={warnings} />
      <DiagnosisGroup label="Aprovado" items={approved} />
      {errors.length === 0 && warnings.length === 0 && (
        <div className={styles.clear}>
          <Icon name="check-circle" size={40} />
          <strong>Projeto sem pendências!</strong>
          <p>{clearance}</p>
        </div>
      )}
    </WizardScreen>
  );
}

/**
 * Expects items of one severity, because the first one decides the style class of the whole
 * section. The class names in the stylesheet therefore have to match the severity values.
 */
function DiagnosisGroup({ label, items }: { label: string; items: DiagnosisItem[] }) {
  const [first] = items;
  // An empty group disappears together with its heading.
  if (!first) return null;
  return (
    <section className={`${styles.group} ${styles[first.severity]}`}>
      <h2>
        {label} <span>{items.length}</span>
      </h2>
      <ul>
        {items.map((item) => (
          <DiagnosisItemCard key={item.id} item={item} />
        ))}
      </ul>
    </section>
  );
}

function DiagnosisItemCard({ item: { severity, title, detail } }: { item: DiagnosisItem }) {
  return (
    <li>
      <span className={styles.mark}>{severityMarks[severity]}</span>
      <div>
        <h3>{title}</h3>
        <p>{detail}</p>
      </div>
    </li>
  );
}
