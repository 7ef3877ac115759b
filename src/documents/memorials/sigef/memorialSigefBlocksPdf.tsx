/*
 * Provides the building blocks and the style sheet of the typeset SIGEF memorial. `Section` holds
 * a title together with what follows it, while `Row` and `Fact` set labels beside their values.
 * Column shares, paddings and the table's text size are constants that feed both the styles and
 * the exported width for vertex names, so a name measured against that width fits the cell as
 * drawn.
 */
import { StyleSheet, Text, View } from '@react-pdf/renderer';
import { Fragment, type ReactNode } from 'react';
import { splitListedWord } from '../../../print/measureText';
import { computeContentWidth } from '../../../print/paper';

/** What the sections of the typeset SIGEF memorial are built of. */

/** The title never stands alone at a page's end: `first` stays with it. */
export function Section({
  title,
  first,
  children,
}: {
  title: string;
  /**
   * Without `first` the children go into the unbreakable block with the title, so they must fit on
   * one page. With it they follow outside that block and may run over several pages.
   */
  first?: ReactNode;
  children?: ReactNode;
}) {
  return (
    <>
      <View style={styles.section} wrap={false}>
        <SectionTitle>{title}</SectionTitle>
        {first ?? children}
      </View>
      {first !== undefined && children}
    </>
  );
}

export function SectionTitle({ children }: { children: string }) {
  return (
    <>
      <Text style={styles.sectionTitle}>{children}</Text>
      <View style={styles.sectionRule} />
    </>
  );
}

export function Row({ children }: { children: ReactNode }) {
  return <View style={styles.row}>{children}</View>;
}

/**
 * Two facts share a row at half width each; `full` gives a long value the whole row. The label
 * keeps its 98 points either way and the value takes the rest.
 */
export function Fact({ label, value, full = false }: { label: string; value: string; full?: boolean }) {
  return (
    <View style={full ? styles.fullFact : styles.fact}>
      <Text style={styles.label}>{label.toUpperCase()}</Text>
      <Text style={styles.value}>{breakLists(value)}</Text>
    </View>
  );
}

/** Lets a line end within owners or registrations typed without blanks: the renderer would run them off the paper. */
function breakLists(text: string): ReactNode {
  // Splitting after a blank keeps that blank with its word, so "a b" becomes "a " and "b" and no
  // letter is lost. Between the pieces of one word stands a blank of 0.1 points: too small to see,
  // but a place where the line may end.
  return text.split(/(?<=\s)/).map((word, at) => (
    <Fragment key={at}>
      {splitListedWord(word).map((piece, i) => (
        <Fragment key={i}>
          {i > 0 && <Text style={styles.hiddenBlank}> </Text>}
          {piece}
        </Fragment>
      ))}
    </Fragment>
  ));
}

const colors = {
  primary: '#14304a',
  accent: '#a67c2e',
  ink: '#1f2937',
  muted: '#6b7280',
  hair: '#d9e1e8',
  soft: '#f4f7f9',
  white: '#ffffff',
} as const;

/** In points, as all measures here. */
const pageMargin = 48;
/**
 * Vertex names are drawn in this size and in bold, so a name measured against `vertexTextWidth`
 * has to be measured the same way.
 */
export const tableTextSize = 8.6;
const cellPadding = 6;
/** Of the table's width, in percent: three columns of numbers follow the vertex's name. */
const vertexColumnShare = 22;
/**
 * (100 − 22) / 3 gives 26 percent for each of the three number columns, so the four columns fill
 * the table exactly. A change of the first share moves the others with it.
 */
const numberColumnShare = (100 - vertexColumnShare) / 3;
const contentWidth = computeContentWidth(pageMargin);
/**
 * The padding is taken off twice, for the left and the right of the cell: 22 percent of the
 * content width less 12 points.
 */
export const vertexTextWidth = (vertexColumnShare / 100) * contentWidth - 2 * cellPadding;
/** Of the names that stand on every page, which end in "…" where they are longer. */
export const runningNames = {
  company: { width: 0.36 * contentWidth, size: 7.5 },
  property: { width: 0.62 * contentWidth, size: 7.5 },
  footer: { width: 170, size: 7 },
};

/** Every font size states its own line height: the renderer inherits it in points, not as a factor. */
const sized = (fontSize: number, lineHeight = 1.5) => ({ fontSize, lineHeight });
const bold = { fontFamily: 'Arial', fontWeight: 700 } as const;
const row = { flexDirection: 'row' } as const;
const tableRow = { ...row, borderBottomWidth: 0.6, borderBottomColor: colors.hair } as const;
const vertexColumn = { width: `${vertexColumnShare}%`, paddingHorizontal: cellPadding } as const;
const numberColumn = {
  width: `${numberColumnShare}%`,
  paddingHorizontal: cellPadding,
  textAlign: 'right',
} as const;
/**
 * White letters rely on the dark ground that `tableHead` gives the row.
 */
const headCell = { ...bold, ...sized(8), color: colors.white, paddingVertical: 5 } as const;
const bodyCell = { ...sized(tableTextSize), color: colors.ink, paddingVertical: 4 } as const;
const paragraph = { ...sized(9.5, 1.4), textAlign: 'justify' } as const;

/**
 * Where styles are spread together the later one wins: `vertexCell` sets its colour after
 * `bodyCell`, and `shadedRow` adds its ground to `tableRow`. The page's paddings keep room for the
 * running head and the footer, which are placed absolutely and take no space in the flow. On an A4
 * page of 842 points the body ends at 842 − 54 = 788, ten points above the footer at 798, so a
 * taller footer or a smaller padding needs both numbers checked.
 */
export const styles = StyleSheet.create({
  page: {
    paddingTop: 46,
    paddingBottom: 54,
    paddingHorizontal: pageMargin,
    fontFamily: 'Arial',
    ...sized(9.5),
    color: colors.ink,
  },
  masthead: { ...row, justifyContent: 'space-between', alignItems: 'flex-end' },
  eyebrow: { ...bold, ...sized(7.5), letterSpacing: 1.6, color: colors.muted },
  companyMark: { alignItems: 'flex-end', maxWidth: 260 },
  logo: { height: 26, maxWidth: 160, objectFit: 'contain', objectPosition: 'right', marginBottom: 3 },
  company: { ...bold, ...sized(9.5), color: colors.primary, textAlign: 'right' },
  companyLine: { ...sized(7.5), color: colors.muted, textAlign: 'right' },
  title: {
    fontFamily: 'Times-Bold',
    ...sized(24, 1.15),
    color: colors.primary,
    marginTop: 10,
    letterSpacing: 0.5,
  },
  subtitle: { ...sized(9), color: colors.muted, marginTop: 4 },
  propertyLine: { ...bold, ...sized(10.5), marginTop: 6 },
  goldRule: { marginTop: 8, height: 2, width: 96, backgroundColor: colors.accent },
  section: { marginTop: 18 },
  sectionTitle: { ...bold, ...sized(10.5), color: colors.primary, letterSpacing: 0.8 },
  sectionRule: { marginTop: 3, height: 1.6, width: 46, backgroundColor: colors.accent },
  row: { ...row, marginTop: 6 },
  fact: { ...row, width: '50%', paddingRight: 10 },
  fullFact: { ...row, width: '100%', paddingRight: 10 },
  label: { ...bold, width: 98, ...sized(7.6), color: colors.muted, letterSpacing: 0.4, paddingTop: 1.7 },
  value: { flex: 1 },
  hiddenBlank: { fontSize: 0.1 },
  opening: { ...paragraph, marginTop: 8 },
  paragraph: { ...paragraph, marginTop: 6 },
  nextBlock: { marginTop: 12 },
  tableHead: { ...row, marginTop: 10, backgroundColor: colors.primary },
  vertexHead: { ...vertexColumn, ...headCell },
  numberHead: { ...numberColumn, ...headCell },
  tableRow,
  shadedRow: { ...tableRow, backgroundColor: colors.soft },
  vertexCell: { ...vertexColumn, ...bodyCell, ...bold, color: colors.primary },
  numberCell: { ...numberColumn, ...bodyCell },
  signature: { marginTop: 34, alignItems: 'center' },
  place: { marginBottom: 22 },
  signatureLine: { width: 300, borderTopWidth: 0.9, borderTopColor: colors.ink },
  technician: { ...bold, ...sized(11), marginTop: 5, maxWidth: 320, textAlign: 'center' },
  role: { ...sized(8.5), color: colors.muted, marginTop: 1 },
  registrations: { ...sized(8.5), marginTop: 3, textAlign: 'center' },
  runningHead: {
    ...row,
    position: 'absolute',
    top: 22,
    left: pageMargin,
    right: pageMargin,
    justifyContent: 'space-between',
    ...sized(runningNames.company.size),
    color: colors.muted,
  },
  footer: {
    ...row,
    position: 'absolute',
    top: 798,
    left: pageMargin,
    right: pageMargin,
    justifyContent: 'space-between',
    paddingTop: 4,
    borderTopWidth: 0.6,
    borderTopColor: colors.accent,
    ...sized(runningNames.footer.size),
    color: colors.muted,
  },
  notice: { fontStyle: 'italic' },
});
