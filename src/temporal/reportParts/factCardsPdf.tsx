import { Text, View } from '@react-pdf/renderer';
import { boldFace, pulsePalette, pulseStyles, sized } from '../../print/pulseKit';
import { ReportCard } from './reportBlocksPdf';

const c = pulsePalette;

export interface KeyFact {
  label: string;
  value: string;
  /** Explains the value. */
  foot?: string;
  color: string;
  /** The value is words rather than a figure, and is set smaller. */
  isText?: boolean;
}

/** Keeps the line under a value without an explanation, so that neighbouring cards are as high. */
const noFoot = ' ';

/** A row of cards with a fact each. */
export const FactCards = ({ facts }: { facts: readonly KeyFact[] }) => (
  <View wrap={false} style={{ ...pulseStyles.row, gap: 10, marginTop: 10 }}>
    {facts.map(({ label, value, foot = noFoot, color, isText = false }) => (
      <ReportCard key={label} style={{ flex: 1, paddingVertical: 10 }}>
        <Text style={{ ...boldFace, ...sized(6), letterSpacing: 0.6, color: c.muted, marginBottom: 5 }}>
          {label}
        </Text>
        <Text
          style={{
            ...boldFace,
            ...sized(isText ? 9 : 17, 1.2),
            color,
            maxLines: 2,
            textOverflow: 'ellipsis',
          }}
        >
          {value}
        </Text>
        <Text style={{ ...sized(7), color: c.faint, marginTop: 4 }}>{foot}</Text>
      </ReportCard>
    ))}
  </View>
);
