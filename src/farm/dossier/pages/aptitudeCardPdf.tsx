/*
 * Draws the card on the farm's agricultural aptitude: a square badge with a short code, the
 * verdict beside it and smaller details below. Each text comes from the cached answer and has a
 * fallback or a limit, so that sparse or long data still fits the layout.
 */
import { Text, View } from '@react-pdf/renderer';
import { SectionIcon } from '../../../print/pulseCards';
import { boldFace, pulsePalette as palette, pulseStyles, sized, ToneChip } from '../../../print/pulseKit';
import { describeAptitude } from '../../sources/landAptitude';
import { type CardProps, DossierCard, SourceFootnote } from './dossierCardPdf';

/**
 * The badge has a fixed size and the details end in an ellipsis after two lines, so long data
 * can't stretch either of them.
 */
const styles = {
  badge: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: palette.infoBorder,
    borderRadius: 8,
    backgroundColor: palette.infoBg,
  },
  code: { ...boldFace, ...sized(13, 1), color: palette.info },
  verdict: { fontFamily: 'Times-Bold', ...sized(11), color: palette.ink },
  details: { ...sized(6.5), color: palette.faint, maxLines: 2, textOverflow: 'ellipsis', marginTop: 3 },
} as const;

const longestCode = 5;

export function AptitudeCard({ block, missing }: CardProps<'aptidao'>) {
  return (
    <DossierCard
      icon="apto"
      title="APTIDÃO AGRÍCOLA"
      chip={<ToneChip tone="neutro" label="EMBRAPA 1:500.000" />}
      style={{ flex: 1 }}
      block={block}
      missing={missing}
    >
      {({ data: aptitude, fetchedAt }) => {
        // An empty `simbolo` gives way to `aptidao`, and the result is cut to five characters for
        // the 44 point badge. If both are empty, the badge shows the section's icon instead.
        const code = (aptitude.simbolo || aptitude.aptidao).slice(0, longestCode);
        // No details give an empty string, which is falsy, so no text element is made for them
        // below.
        const details = describeAptitude(aptitude).join(' · ');
        return (
          <>
            <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 10 }}>
              <View style={styles.badge}>
                {code ? <Text style={styles.code}>{code}</Text> : <SectionIcon kind="apto" />}
              </View>
              <View style={{ flex: 1 }}>
                <Text style={styles.verdict}>{aptitude.aptidaoLeigo || aptitude.legenda}</Text>
                {details && <Text style={styles.details}>{details}</Text>}
              </View>
            </View>
            <SourceFootnote text="Sistema de aptidão Ramalho Filho & Beek." fetchedAt={fetchedAt} />
          </>
        );
      }}
    </DossierCard>
  );
}
