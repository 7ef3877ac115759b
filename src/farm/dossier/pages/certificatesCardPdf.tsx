/*
 * Prints the list of free official certificates as one card. It takes no props: the entries come
 * from the constant `officialDocuments`, so the card is the same for every farm. Each entry
 * becomes a row with an arrow, its title and office, and a clickable address underneath.
 */
import { Link, Path, Svg, Text, View } from '@react-pdf/renderer';
import { CardHeader, ShadowCard } from '../../../print/pulseCards';
import {
  boldFace,
  monoFace,
  pulsePalette as palette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../../print/pulseKit';
import { type OfficialDocument, officialDocuments } from '../officialDocuments';

/**
 * The index serves only to tell the first row, which goes without a separating line; the key is
 * the title.
 */
export function CertificatesCard() {
  return (
    <ShadowCard style={{ marginTop: 12 }}>
      <CardHeader
        icon="certidao"
        title="CERTIDÕES OFICIAIS DO IMÓVEL — EMISSÃO GRATUITA"
        chip={<ToneChip tone="ok" label="SEM CUSTO" />}
      />
      <Text style={{ ...sized(8, 1.4), color: palette.body, marginBottom: 6 }}>
        As certidões abaixo são emitidas gratuitamente nos portais oficiais (algumas exigem login gov.br ou
        dados do titular — por isso a emissão é pessoal e não pode ser automatizada por terceiros):
      </Text>
      {officialDocuments.map((certificate, index) => (
        <Certificate key={certificate.titulo} certificate={certificate} isFirst={index === 0} />
      ))}
    </ShadowCard>
  );
}

/**
 * The address is indented by 11 points, the arrow's width of 6 plus the gap of 5, so it begins
 * right under the title. Changing the arrow or the gap means changing this margin too.
 */
const styles = {
  rule: { borderTopWidth: 0.75, borderTopColor: palette.hairline },
  titleRow: { ...pulseStyles.row, alignItems: 'center', gap: 5 },
  title: { ...boldFace, ...sized(8), color: palette.ink },
  office: { ...sized(7), color: palette.muted },
  address: {
    ...monoFace,
    ...sized(6.5),
    color: palette.brand,
    textDecoration: 'none',
    marginLeft: 11,
    marginTop: 1.5,
  },
} as const;

interface CertificateProps {
  certificate: OfficialDocument;
  /**
   * Spreading `false` into a style adds nothing, which is how the first row gets no top border.
   */
  isFirst: boolean;
}

/**
 * `wrap={false}` keeps a row in one piece: if the page has no room for it, the whole row moves on,
 * and a title is never parted from its address.
 */
function Certificate({ certificate: { titulo, orgao, url }, isFirst }: CertificateProps) {
  return (
    <View wrap={false} style={{ paddingVertical: 4, ...(!isFirst && styles.rule) }}>
      <View style={styles.titleRow}>
        <Arrow />
        <Text style={styles.title}>{titulo}</Text>
        <Text style={styles.office}>{`· ${orgao}`}</Text>
      </View>
      <Link src={url} style={styles.address}>
        {url}
      </Link>
    </View>
  );
}

/**
 * One path draws both the shaft and the head, in a box whose units are points.
 */
const Arrow = () => (
  <Svg viewBox="0 0 6 6" style={{ width: 6, height: 6 }}>
    <Path
      d="M0.8 3 L5.2 3 M3.4 1.2 L5.2 3 L3.4 4.8"
      fill="none"
      stroke={palette.brand}
      strokeWidth={1}
      strokeLinecap="round"
    />
  </Svg>
);
