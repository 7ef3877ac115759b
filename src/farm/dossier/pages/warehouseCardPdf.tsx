/*
 * Draws the PDF card of the CONAB warehouses around a property. `DossierCard` receives the block
 * with a text for when it is missing, and the function inside turns an answer into either the
 * table or a line saying that the radius holds none. The column definitions below decide how each
 * warehouse becomes a row.
 */
import { Text, View } from '@react-pdf/renderer';
import { missingMark } from '../../../core/format/formatText';
import {
  boldFace,
  formatFixed,
  pulsePalette as palette,
  pulseStyles,
  sized,
  ToneChip,
} from '../../../print/pulseKit';
import { shownWarehouses, type Warehouse, warehouseRadiusKm } from '../../sources/warehouses';
import type { FarmDossierInput } from '../farmDossier';
import {
  Bar,
  CutText,
  DossierCard,
  DossierTable,
  FaintLine,
  SourceFootnote,
  type TableColumn,
} from './dossierCardPdf';

/**
 * The table takes the first `shownWarehouses` in the order of the answer; nothing is sorted here.
 * The chip counts the whole answer, so it can name more than the rows show.
 */
export function WarehouseCard({ block }: { block: FarmDossierInput['armazens'] }) {
  return (
    <DossierCard
      icon="armazem"
      title={`ARMAZÉNS CONAB — RAIO DE ${warehouseRadiusKm} KM`}
      chip={block && <CountChip count={block.data.length} />}
      block={block}
      missing="Cadastro CONAB ainda não sincronizado."
    >
      {({ data, fetchedAt }) =>
        data.length > 0 ? (
          <>
            <DossierTable columns={columns} rows={data.slice(0, shownWarehouses)} />
            <SourceFootnote text="Distância em linha reta do centro do imóvel." fetchedAt={fetchedAt} />
          </>
        ) : (
          <FaintLine>{`Nenhum armazém CONAB num raio de ${warehouseRadiusKm} km.`}</FaintLine>
        )
      }
    </DossierCard>
  );
}

const CountChip = ({ count }: { count: number }) =>
  count > 0 ? (
    <ToneChip tone="info" label={`${count} PRÓXIMO(S)`} />
  ) : (
    <ToneChip tone="neutro" label="NENHUM" />
  );

const bar = { width: 54, height: 4 };

/**
 * The percents add up to 100 (40 + 22 + 23 + 15): a wider column must take its room from another.
 */
const columns: readonly TableColumn<Warehouse>[] = [
  {
    label: 'ARMAZÉM',
    percent: 40,
    cell: ({ nome }, place) => (
      <CutText {...place} gapPt={6} font={{ size: 8 }}>
        {nome}
      </CutText>
    ),
  },
  {
    label: 'MUNICÍPIO/UF',
    percent: 22,
    cell: ({ municipio, uf }, place) => (
      <CutText {...place} gapPt={4} font={{ size: 8 }}>{`${municipio}/${uf}`}</CutText>
    ),
  },
  {
    label: 'DISTÂNCIA',
    percent: 23,
    // The bar fills with distance, not nearness: a warehouse at half the radius gets a share of
    // 0.5. The fixed text width of 38 makes the bars of all rows start at the same place.
    cell: ({ distanciaKm }, { inColumn }) => (
      <View style={{ ...pulseStyles.row, alignItems: 'center', gap: 5, ...inColumn }}>
        <Text style={{ ...boldFace, ...sized(8), color: palette.ink, width: 38 }}>
          {`${formatFixed(distanciaKm, 1)} km`}
        </Text>
        <Bar {...bar} share={distanciaKm / warehouseRadiusKm} color={palette.rain} />
      </View>
    ),
  },
  {
    label: 'CAP. (T)',
    percent: 15,
    isRight: true,
    // Only a capacity that is null or undefined gets the mark; a zero is printed as 0.
    cell: ({ capacidadeT }, { inColumn }) => (
      <Text style={{ ...sized(8), color: palette.body, ...inColumn }}>
        {capacidadeT?.toLocaleString('pt-BR') ?? missingMark}
      </Text>
    ),
  },
];
