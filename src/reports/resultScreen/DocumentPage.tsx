/*
 * Lays a document out as HTML, for screens that show it in place of its PDF. Callers nest
 * sections, fact lists, tables and the signature inside the page frame, which sets the theme's
 * colours as CSS variables on its root element so that whatever sits below can use them. Tables
 * accept the column definitions written for paper once `showColumns` has dropped the paper-only
 * ones and turned cell styles into column kinds. No state is kept here: the output follows from
 * the props alone.
 */
import { type CSSProperties, Fragment, type ReactNode } from 'react';
import type { CompanyInfo, PropertyInfo } from '../../core/records';
import { exportThemeKey, resolvePlanTheme } from '../../print/planThemes';
import {
  describeTechnician,
  findCompanyLogo,
  nameCompany,
  writeRegistrations,
} from '../../print/reportFacts';
import { resolveSignatureDataUrl } from '../../project/signature';
import styles from './DocumentPage.module.css';

interface DocumentPageProps {
  title: string;
  /** The property and its place. */
  subject: string;
  company: CompanyInfo;
  /** For a company without a name. */
  defaultCompanyName: string;
  closingNote: string;
  children: ReactNode;
}

/** A document as a page to read on the phone, in the company's colours. */
export function DocumentPage({
  title,
  subject,
  company,
  defaultCompanyName,
  closingNote,
  children,
}: DocumentPageProps) {
  const theme = resolvePlanTheme(exportThemeKey, company.primaryColor, company.secondaryColor);
  // Custom properties are inherited, so the children get these colours without a prop of their
  // own. `CSSProperties` has no entries for names that begin with `--`, hence the cast where the
  // object becomes the style.
  const colors = {
    '--primary': theme.primary,
    '--accent': theme.accent,
    '--soft': theme.soft,
    '--soft-lite': theme.softLite,
    '--ink': theme.ink,
    '--muted': theme.muted,
  };
  const companyName = nameCompany(company, defaultCompanyName);
  const logo = findCompanyLogo(company);
  return (
    <article className={styles.page} style={colors as CSSProperties}>
      <header className={styles.head}>
        {logo && <img src={logo} alt={companyName} />}
        <p>DOCUMENTO TÉCNICO — {companyName.toUpperCase()}</p>
        <h2>{title}</h2>
        <p>{subject}</p>
      </header>
      <div className={styles.body}>
        {children}
        <p className={styles.closing}>{closingNote}</p>
      </div>
    </article>
  );
}

export function PageSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={styles.section}>
      <h3>{title}</h3>
      {children}
    </section>
  );
}

/**
 * The label doubles as the React key, so two facts of one list must not share a label.
 */
export function FactList({ facts }: { facts: readonly (readonly [label: string, value: string])[] }) {
  return (
    <dl className={styles.facts}>
      {facts.map(([label, value]) => (
        <div key={label}>
          <dt>{breakAfterSlashes(label)}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * The lookbehind splits behind each slash and keeps it: `Norte/Sul` gives `Norte/` and `Sul`, each
 * followed by a `wbr` where a narrow screen may break the line. A label without a slash stays in
 * one part. The parts are keys too, so they have to differ within a label.
 */
function breakAfterSlashes(label: string): ReactNode {
  return label.split(/(?<=\/)/).map((part) => (
    <Fragment key={part}>
      {part}
      <wbr />
    </Fragment>
  ));
}

export interface TableColumn<Row> {
  title: string;
  print: (row: Row) => string;
  /** `name` stands out, `text` wraps; without a kind the column holds numbers. */
  kind?: 'name' | 'text';
}

/** The columns of a table on paper, but for those that a phone has no room for. */
export function showColumns<Row>(columns: readonly PaperColumn<Row>[]): TableColumn<Row>[] {
  // The filter has to run before the map: `column` then counts what is left for the phone, and the
  // first of those becomes the name whatever its paper style. If a paper-only column stands in
  // front of a `tdNum` one, the latter gets index 0 and the kind `name`. Further on, `td` becomes
  // `text`, while `tdC` and `tdNum` leave the kind open, which `PageTable` reads as `number`.
  return columns
    .filter(({ isOnPaperOnly }) => !isOnPaperOnly)
    .map(({ title, style, print }, column) => ({
      title,
      print,
      kind: column === 0 ? 'name' : style === 'td' ? 'text' : undefined,
    }));
}

interface PaperColumn<Row> {
  title: string;
  /** `td` is the one for texts. */
  style: 'td' | 'tdC' | 'tdNum';
  isOnPaperOnly?: true;
  print(row: Row): string;
}

interface PageTableProps<Row> {
  columns: readonly TableColumn<Row>[];
  rows: readonly Row[];
  /** Pixels; a narrower screen scrolls sideways. */
  minWidth?: number;
}

/**
 * Header and cells use the column title as key, so titles must differ within a table. Rows are
 * keyed by position, which is enough for cells that hold no state. Without rows the head still
 * appears.
 */
export function PageTable<Row>({ columns, rows, minWidth }: PageTableProps<Row>) {
  return (
    <div
      className={styles.tableFrame}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll what has the focus
      tabIndex={0}
      role="region"
      aria-label={`Tabela: ${columns.map(({ title }) => title).join(', ')}`}
    >
      <table style={{ minWidth }}>
        <thead>
          <tr>
            {columns.map(({ title, kind = 'number' }) => (
              <th key={title} className={styles[kind]}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, i) => (
            <tr key={i}>
              {columns.map(({ title, kind = 'number', print }) => (
                <td key={title} className={styles[kind]}>
                  {print(row)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

interface SignatureBlockProps {
  info: PropertyInfo;
  company: CompanyInfo;
  showsTitle?: boolean;
}

/**
 * The `signed` box is there even without a signature image, so its place above the name remains; a
 * missing stamp leaves no element behind.
 */
export function SignatureBlock({ info, company, showsTitle = false }: SignatureBlockProps) {
  const signature = resolveSignatureDataUrl(company);
  const { name, title } = describeTechnician(info.tecnico, info.tituloTecnico);
  return (
    <div className={styles.signature}>
      <div className={styles.signed}>
        {signature && <img src={signature} alt="Assinatura do responsável técnico" />}
      </div>
      <strong>{name}</strong>
      {showsTitle && <p>{title}</p>}
      <p>{writeRegistrations(info)}</p>
      {company.carimboDataUrl && <img className={styles.stamp} src={company.carimboDataUrl} alt="Carimbo" />}
    </div>
  );
}
