import { formatArea, formatCoordinate, formatDistance } from '../../core/format';
import { formatPlace, formatTextOrDash } from '../../core/formatText';
import { declareVertexSources, describeThemedPerimeter } from '../../core/memorialSentences';
import { nameProperty } from '../../core/propertyInfo';
import type { MemorialModel, MemorialSegment, PropertyInfo } from '../../core/records';
import { formatHeight } from '../../core/vertexHeights';
import { splitAtCodes } from '../../core/vertexNames';
import { defaultCompanyName } from '../../print/reportFacts';
import type { DrawnProperty } from '../exportProject';
import {
  DocumentPage,
  FactList,
  PageSection,
  PageTable,
  SignatureBlock,
  type TableColumn,
} from './DocumentPage';
import styles from './MemorialPremiumPreview.module.css';

interface MemorialPremiumPreviewProps extends DrawnProperty {
  /** The location picture as a data URL. */
  croqui?: string | null;
}

const coordinateColumns: TableColumn<MemorialSegment>[] = [
  { title: 'Vért.', kind: 'name', print: ({ fromLabel }) => fromLabel },
  { title: 'E (m)', print: ({ from }) => formatCoordinate(from.e) },
  { title: 'N (m)', print: ({ from }) => formatCoordinate(from.n) },
  { title: 'Alt (m)', print: ({ from }) => formatHeight(from) },
];
const boundaryColumns: TableColumn<MemorialSegment>[] = [
  { title: 'Segmento', kind: 'name', print: ({ fromLabel, toLabel }) => `${fromLabel} – ${toLabel}` },
  { title: 'Azimute', print: ({ azimuthDMS }) => azimuthDMS },
  { title: 'Distância', print: ({ distance }) => formatDistance(distance) },
  { title: 'Confrontante', kind: 'text', print: ({ confrontante }) => formatTextOrDash(confrontante) },
];

export function MemorialPremiumPreview({
  polygon,
  info,
  coordSystem,
  companyInfo,
  croqui,
}: MemorialPremiumPreviewProps) {
  const { segments } = polygon;
  return (
    <DocumentPage
      title="MEMORIAL DESCRITIVO"
      subject={`${nameProperty(info)} — ${formatPlace(info)}`}
      company={companyInfo}
      defaultCompanyName={defaultCompanyName}
      closingNote="Prévia do Memorial Premium — o PDF (botão acima) é o documento final, com paginação e timbre."
    >
      <PageSection title="Identificação do Serviço">
        <FactList
          facts={[
            ['Imóvel', formatTextOrDash(info.nomeImovel)],
            ['Proprietário/Contratante', formatTextOrDash(info.proprietario)],
            ['CPF/CNPJ', formatTextOrDash(info.cpfCnpj)],
            ['Matrícula', formatTextOrDash(info.matricula)],
            ['Município/UF', formatPlace(info)],
            ['Comarca', formatTextOrDash(info.comarca)],
            ['Código INCRA', formatTextOrDash(info.codigoIncra)],
            ['Tipo de serviço', formatTextOrDash(info.tipoServico)],
            ['Sistema de coordenadas', formatTextOrDash(coordSystem)],
            ['Área', formatArea(polygon.area)],
            ['Perímetro', formatDistance(polygon.perimeter)],
          ]}
        />
      </PageSection>
      {croqui && (
        <figure className={styles.croqui}>
          <figcaption>CROQUI DE LOCALIZAÇÃO</figcaption>
          <img src={croqui} alt="Croqui de localização" />
        </figure>
      )}
      <PageSection title="Descrição do Perímetro">
        <PerimeterDescription polygon={polygon} info={info} />
      </PageSection>
      <PageSection title="Quadro de Coordenadas">
        <PageTable columns={coordinateColumns} rows={segments} />
      </PageSection>
      <PageSection title="Quadro de Confrontações">
        <PageTable columns={boundaryColumns} rows={segments} />
      </PageSection>
      <p>
        {splitAtCodes(declareVertexSources(polygon)).map(({ text, isCode }, at) =>
          isCode ? (
            <span key={at} className={styles.code}>
              {text}
            </span>
          ) : (
            text
          ),
        )}
      </p>
      <SignatureBlock info={info} company={companyInfo} showsTitle />
    </DocumentPage>
  );
}

function PerimeterDescription({ polygon, info }: { polygon: MemorialModel; info: PropertyInfo }) {
  return (
    <div className={styles.description}>
      {describeThemedPerimeter(polygon, info).map((sentence, i) => (
        <p key={i}>
          {sentence.map(({ text, role }, at) => {
            if (role === 'vertex') return <b key={at}>{text}</b>;
            return role === 'neighbour' ? <strong key={at}>{text}</strong> : text;
          })}
        </p>
      ))}
    </div>
  );
}
