/*
 * Renders the parts of a feature's card that act on the feature: reports to open, work on the
 * outline, a note when no project can come of it, and the main button. FeatureReports and
 * OutlineActions show an entry for each callback that was passed. UnusableNote and ProjectButton
 * both ask judgeUse, so the note appears exactly when the button is disabled. No state is kept
 * here: what is busy and what a press does come in through the props.
 */
import { Check, Download, Pencil } from 'lucide-react';
import { getMainPolygonRings } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { Button } from '../../ui/Button';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { spokenName } from '../../ui/spokenName';
import styles from './FeatureCard.module.css';
import { describeProjectOutline, findLeftOut } from './featureOutline';

type FeatureExportFormat = 'kml' | 'dxf' | 'shp';

/**
 * The export buttons in the order in which they are shown. The format serves as React key and as
 * the argument of onExportGeometry, so a format may stand here once.
 */
const featureExportFormats: readonly { format: FeatureExportFormat; label: string; hint: string }[] = [
  { format: 'kml', label: 'KML', hint: 'Google Earth / Maps' },
  { format: 'dxf', label: 'DXF', hint: 'AutoCAD / Civil 3D' },
  { format: 'shp', label: 'SHP', hint: 'QGIS / ArcGIS' },
];

/** What a feature's card offers. An action that isn't given has no button. */
export interface FeatureActions {
  /**
   * The one action that has to be given. FeatureReports and OutlineActions don't read it;
   * ProjectButton takes it as a prop of its own.
   */
  onUse: () => void;
  onEdit?: () => void;
  onExportGeometry?: (format: FeatureExportFormat) => void;
  onOpenDossier?: () => void;
  /**
   * Flag and callback come as one object, so a report that is being made keeps its entry, disabled
   * and with other words, until the owner of the flag clears it.
   */
  prodesReport?: { isBusy: boolean; generate: () => void };
  onStartTemporalSurvey?: () => void;
}

/** What can be looked up about a feature. */
export function FeatureReports({ actions }: { actions: FeatureActions }) {
  const { onOpenDossier, prodesReport, onStartTemporalSurvey } = actions;
  return (
    <>
      {onOpenDossier && (
        <Entry
          name="Abrir dossiê completo da fazenda"
          title="📋 Dossiê completo da fazenda"
          text="Mineração (ouro? diamante?) · clima 30 dias · solo · aptidão · armazéns · queimadas · certidões grátis"
          onClick={onOpenDossier}
        />
      )}
      {prodesReport && (
        <Entry
          name="Gerar relatório de desmatamento e embargos em PDF"
          title={prodesReport.isBusy ? '⏳ Montando o relatório…' : '🌳 Relatório de desmatamento (PDF)'}
          text={
            prodesReport.isBusy
              ? 'Recortando PRODES e embargos pelo perímetro do imóvel'
              : 'PRODES por ano · área consolidada × pós-2008 · embargos IBAMA · gráficos · subsídio ao PRAD'
          }
          disabled={prodesReport.isBusy}
          onClick={prodesReport.generate}
        />
      )}
      {onStartTemporalSurvey && (
        <Entry
          name="Abrir levantamento temporal para laudo de exploração seletiva"
          title="🌲 Levantamento temporal"
          text="Organize vetores por ano e classe, importe KML/GeoJSON e gere o relatório ou laudo técnico"
          onClick={onStartTemporalSurvey}
        />
      )}
    </>
  );
}

interface EntryProps {
  /** Read out after what is seen. */
  name: string;
  /**
   * May carry an emoji and change with the state, as that of the busy report does, while the name
   * stays the same.
   */
  title: string;
  text: string;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * An aria-label would replace the title and the text for a screen reader. The name is a child of
 * the button instead, so it is read after them, and the arrow is kept out by aria-hidden.
 */
function Entry({ name, title, text, disabled, onClick }: EntryProps) {
  return (
    <button type="button" className={styles.entry} disabled={disabled} onClick={onClick}>
      <span className={styles.entryText}>
        <strong>{title}</strong>
        <span>{text}</span>
      </span>
      <span aria-hidden="true">→</span>
      <SpokenOnly>{name}</SpokenOnly>
    </button>
  );
}

interface OutlineActionsProps {
  feature: PublicFeature;
  actions: FeatureActions;
}

/** What can be done with a feature's outline, and where its registry tells more. */
export function OutlineActions({ feature, actions: { onEdit, onExportGeometry } }: OutlineActionsProps) {
  // The empty default lets the links be mapped without a check when a feature has none. An empty
  // warning shows no paragraph, since an empty string is falsy and React renders nothing for it.
  const { externalLinks = [], warning } = feature;
  return (
    <>
      {onEdit && (
        <Button
          block
          aria-label={spokenName('Editar geometria', 'Editar a geometria (ajustar vértices manualmente)')}
          icon={<Pencil size={18} />}
          onClick={onEdit}
        >
          Editar geometria
        </Button>
      )}
      {onExportGeometry && (
        <div>
          <h3 className={styles.exportTitle}>
            <Download size={16} /> Exportar geometria
          </h3>
          <div className={styles.formats}>
            {featureExportFormats.map(({ format, label, hint }) => (
              <button
                key={format}
                type="button"
                className={styles.format}
                onClick={() => onExportGeometry(format)}
              >
                <SpokenOnly>Exportar </SpokenOnly>
                <strong>{label}</strong>
                <span>{hint}</span>
              </button>
            ))}
          </div>
        </div>
      )}
      {externalLinks.map(({ label, url }) => (
        <a key={url} className={styles.link} href={url} target="_blank" rel="noreferrer">
          <Download size={16} /> {label}
        </a>
      ))}
      {warning && <p className={styles.warning}>{warning}</p>}
    </>
  );
}

/** A project, nothing though it has an outline, or nothing for want of one. */
type FeatureUse = 'project' | 'reference' | 'attributes';

/**
 * What the main button says for each use. With the last two it is disabled, so its text has to
 * give the reason by itself.
 */
const buttonTexts: Readonly<Record<FeatureUse, string>> = {
  project: 'Usar esta geometria',
  reference: 'Apenas para referência',
  attributes: 'Geometria não disponível',
};

/**
 * Has no entry for 'project'. The lookup in UnusableNote therefore has to come after its early
 * return, which narrows the use to the two keys that exist here.
 */
const unusableTexts = {
  reference: {
    title: 'Geometria apenas de referência',
    text: 'Não é possível criar um projeto a partir desta camada.',
  },
  attributes: {
    title: 'Geometria vetorial não disponível',
    text: 'Esta fonte retornou apenas atributos. O botão "Usar geometria" não está disponível.',
  },
};

/** Why the feature can't become a project, and what can. */
export function UnusableNote({ feature }: { feature: PublicFeature }) {
  const use = judgeUse(feature);
  if (use === 'project') return null;
  const { title, text } = unusableTexts[use];
  return (
    <div className={styles.unusable}>
      <strong>{title}</strong>
      <p>{text} Para gerar planta/memorial, importe um arquivo GeoJSON/KML ou use o modo Desenhar.</p>
    </div>
  );
}

/** What can be made of a feature. */
function judgeUse({ isUsableAsProject, geometry }: PublicFeature): FeatureUse {
  // The flag decides before the geometry is looked at. An outline that turns out to be missing or
  // too short makes buildImportFromFeature throw later.
  if (isUsableAsProject) return 'project';
  // Without the flag the rings just tell the two refusals apart: a feature with a main polygon is
  // 'reference', one without is 'attributes'.
  return getMainPolygonRings(geometry) ? 'reference' : 'attributes';
}

/** The card's main button stays in reach, with what has to be known before it is pressed. */
export function ProjectButton({ feature, onUse }: { feature: PublicFeature; onUse: () => void }) {
  const use = judgeUse(feature);
  const isUsable = use === 'project';
  // False for an unusable feature and undefined when the outline is everything; neither renders a
  // paragraph. With two parts and one hole in the larger, it reads "O projeto leva só a maior das
  // 2 partes deste imóvel, sem descontar o vazio interno."
  const leftOut = isUsable && describeProjectOutline(findLeftOut(feature));
  return (
    <footer className={styles.footer}>
      {leftOut && <p className={styles.leftOut}>{leftOut}</p>}
      <Button
        variant="primary"
        block
        aria-label="Usar esta geometria como projeto"
        disabled={!isUsable}
        icon={isUsable && <Check size={20} />}
        onClick={onUse}
      >
        {buttonTexts[use]}
      </Button>
    </footer>
  );
}
