import type { Content } from 'pdfmake/interfaces';
import { formatArea, formatDistance } from '../../core/format/format';
import {
  formatFusoSystemOrNotInformed,
  formatTextOrBlankLine,
  formatTextOrNotInformed,
  joinPlace,
} from '../../core/format/formatText';
import type { DocumentContext } from '../../core/memorial/documentContext';
import type { PropertyInfo } from '../../core/records';
import { isNonBlank, trimOrEmpty } from '../../core/texts';
import { box, labelledValues, leftBar, rowLines } from '../../print/blocks';
import { wrapLongWords, wrapRuns } from '../../print/measureText';
import { type DocumentRenderOptions, dateDocument } from '../../print/reportFacts';
import type { DocumentKit } from './requerimentoKit';

/** The owner asks for something, or the technician's office hands something over. */
type LetterType = 'requerimento' | 'oficio';

export const letterTexts: Record<LetterType, { name: string; ending: string }> = {
  requerimento: { name: 'REQUERIMENTO', ending: 'Nestes termos, pede deferimento.' },
  oficio: {
    name: 'OFÍCIO',
    ending:
      'Sendo o que se apresenta para o momento, colocamo-nos à disposição para os esclarecimentos que se fizerem necessários.',
  },
};

/** What no form of the program asks for prints as a line to fill by hand. */
export interface RequerimentoOptions extends DocumentRenderOptions {
  docType?: LetterType;
  numeroDocumento?: string;
  destinatario?: string;
  orgao?: string;
  assunto?: string;
  tipoAto?: string;
  protocolo?: string;
  processo?: string;
  corpoAdicional?: string;
}

export const unknownPlace = 'município não informado';

/** What several parts of the letter say. */
export interface LetterFacts {
  type: LetterType;
  propertyName: string;
  /** Empty when neither municipality nor state is known. */
  place: string;
  area: string;
  perimeter: string;
  system: string;
  date: string;
}

export function listLetterFacts(
  context: DocumentContext,
  { docType = 'requerimento' }: RequerimentoOptions,
): LetterFacts {
  const { imovel } = context;
  return {
    type: docType,
    propertyName: formatTextOrNotInformed(imovel.nomeImovel),
    place: joinPlace(imovel),
    area: formatArea(context.area),
    perimeter: formatDistance(context.perimeter),
    system: formatFusoSystemOrNotInformed(context.coordSystem.raw),
    date: dateDocument(context),
  };
}

/** From the addressee to the last paragraph. */
export function buildLetter(
  context: DocumentContext,
  facts: LetterFacts,
  options: RequerimentoOptions,
  kit: DocumentKit,
): Content[] {
  const system = isNonBlank(context.coordSystem.raw) ? `, no sistema ${facts.system}` : '';
  const addition = trimOrEmpty(options.corpoAdicional);
  const buildParagraph = (text: string): Content => ({
    text: wrapLongWords(text),
    style: 'para',
    margin: [0, kit.space.md, 0, 0],
  });
  return [
    buildRecipient(context, options, kit),
    {
      margin: [0, kit.space.block, 0, 0],
      ...kit.infoTable(
        labelledValues([
          ['Assunto', formatTextOrBlankLine(options.assunto)],
          ['Tipo de ato', formatTextOrBlankLine(options.tipoAto)],
          ['Protocolo', formatTextOrBlankLine(options.protocolo)],
          ['Processo', formatTextOrBlankLine(options.processo)],
        ]),
      ),
    },
    {
      text: 'Prezados(as) Senhores(as),',
      style: 'para',
      margin: [0, kit.space.xl, 0, kit.space.lg],
    },
    buildOpening(context, facts),
    buildParagraph(
      `O imóvel possui área de ${facts.area} e perímetro de ${facts.perimeter}${system}, conforme o memorial descritivo e a planta que integram a documentação técnica do imóvel.`,
    ),
    ...(addition ? [buildParagraph(addition)] : []),
  ];
}

function buildRecipient(
  { imovel }: DocumentContext,
  options: RequerimentoOptions,
  kit: DocumentKit,
): Content {
  const { accent, borderWarm, ink, muted, softLite } = kit.tokens;
  const district = trimOrEmpty(imovel.comarca);
  const buildLine = (text: string): Content => ({
    text: wrapLongWords(text),
    color: ink,
    fontSize: 10,
    margin: [0, 3, 0, 0],
  });
  return {
    unbreakable: true,
    margin: [0, kit.space.xl, 0, 0],
    ...box(
      {
        stack: [
          { text: 'DESTINATÁRIO', style: 'tab' },
          {
            text: [
              { text: 'Ao(À)  ', color: muted },
              ...wrapRuns(formatTextOrBlankLine(options.destinatario), { color: ink, bold: true }),
            ],
            fontSize: 11,
            margin: [0, 4, 0, 0],
          },
          buildLine(formatTextOrBlankLine(options.orgao)),
          ...(district ? [buildLine(`Comarca de ${district}`)] : []),
        ],
      },
      [13, 10, 13, 11],
      { ...rowLines(0.6, borderWarm), ...leftBar(3, accent), fillColor: softLite },
    ),
  };
}

function buildOpening({ imovel }: DocumentContext, facts: LetterFacts): Content {
  const owner = trimOrEmpty(imovel.proprietario);
  const property = { text: `"${facts.propertyName}"`, bold: true };
  const situation = describeSituation(imovel, facts.place);
  const text =
    facts.type === 'oficio'
      ? [
          'Pelo presente, encaminhamos a documentação técnica referente ao imóvel denominado ',
          property,
          `${situation}${owner && `, de ${owner}`}, abaixo identificado, para os fins que se fizerem necessários.`,
        ]
      : [
          { text: owner || 'O(a) requerente', bold: owner !== '' },
          ', na qualidade de proprietário(a)/requerente do imóvel abaixo identificado, por intermédio de seu responsável técnico, vem, respeitosamente, requerer o ato acima especificado, referente ao imóvel denominado ',
          property,
          `${situation}.`,
        ];
  return { style: 'para', text };
}

/** Registration and place, to follow the property's name. */
function describeSituation({ matricula, comarca }: PropertyInfo, place: string): string {
  const registration = trimOrEmpty(matricula);
  const district = trimOrEmpty(comarca);
  return [
    registration && `, matrícula ${registration}`,
    `, situado ${place ? `no município de ${place}` : `em ${unknownPlace}`}`,
    district && `, comarca de ${district}`,
  ].join('');
}
