import { Text, View } from '@react-pdf/renderer';
import type { ComponentProps, ReactNode } from 'react';
import { formatShortDate } from '../../../core/formatDate';
import { CardHeader, ShadowCard } from '../../../print/pulseCards';
import { pulsePalette as palette, pulseStyles, sized } from '../../../print/pulseKit';
import type { DossierCacheEntry } from '../../dossierCache';
import type { DossierSourceBlock, FarmDossierInput } from '../farmDossier';

/** The cards of the printed dossier. Sizes are points. */

export const contentWidth = 515;
/** What a card's edge and padding take of its width. */
export const cardRoom = 26;
/** Between cards side by side. */
export const cardGap = 10;
/** A full table of mining processes leaves no more between the cards of the first page. */
export const firstPageGap = 7;
/** The narrow card of a row; the other one takes the rest. */
export const sideCardWidth = 175;

/** What the card of a source is given. */
export interface CardProps<Name extends keyof FarmDossierInput> {
  block: FarmDossierInput[Name];
  /** Stands where there is no answer. */
  missing: string;
}

interface DossierCardProps<Data> extends ComponentProps<typeof CardHeader> {
  style?: ComponentProps<typeof ShadowCard>['style'];
  block: DossierSourceBlock<Data>;
  missing: string;
  children: (answer: DossierCacheEntry<Data>) => ReactNode;
}

/** The card of one source: what it answered, or that it gave no answer. */
export function DossierCard<Data>({ style, block, missing, children, ...header }: DossierCardProps<Data>) {
  return (
    <ShadowCard style={style}>
      <CardHeader {...header} />
      {block ? children(block) : <FaintLine>{missing}</FaintLine>}
    </ShadowCard>
  );
}

export const FaintLine = ({ children }: { children: string }) => (
  <Text style={{ ...sized(8), color: palette.faint }}>{children}</Text>
);

export function SourceFootnote({ text, fetchedAt }: { text: string; fetchedAt?: number }) {
  return (
    <View style={{ ...pulseStyles.row, justifyContent: 'space-between', marginTop: 8 }}>
      <Text style={{ ...pulseStyles.footnote, flex: 1, paddingRight: 8 }}>{text}</Text>
      {fetchedAt !== undefined && (
        <Text style={pulseStyles.footnote}>{`Consultado em ${formatShortDate(fetchedAt)}`}</Text>
      )}
    </View>
  );
}
