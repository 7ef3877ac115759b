import { Text, View } from '@react-pdf/renderer';
import { Fragment, type ReactNode } from 'react';
import { splitListedWord } from '../../../print/measureText';
import { styles } from './memorialSigefLook';

/** What the sections of the typeset SIGEF memorial are built of. */

/** The title never stands alone at a page's end: `first` stays with it. */
export function Section({
  title,
  first,
  children,
}: {
  title: string;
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
