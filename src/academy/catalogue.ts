import type { IconName } from '../ui/drawing/icons';

export interface AcademyModule {
  id: string;
  icon: IconName;
  title: string;
  summary: string;
  order: number;
}

/** `production`: announced, not recorded yet. */
export type LessonStatus = 'production' | 'ready';

/** Paths are relative to the academy's media address. */
export interface LessonMedia {
  videoPath: string;
  captionsPath: string;
  posterPath?: string;
  transcript?: string;
}

export interface AcademyLesson {
  /** Keys the user's progress: never change it. */
  id: string;
  moduleId: string;
  title: string;
  summary: string;
  order: number;
  /** A higher one starts the lesson afresh for every user. */
  contentVersion: number;
  expectedMinutes: number;
  status: LessonStatus;
  media?: LessonMedia;
}

/** What a lesson's row says once it is recorded; its version is 1 until it is recorded anew. */
interface Recording {
  media: LessonMedia;
  contentVersion?: number;
}

type LessonRow = readonly [
  id: string,
  title: string,
  summary: string,
  expectedMinutes: number,
  recording?: Recording,
];

export function buildModuleLessons(
  moduleId: string,
  moduleOrder: number,
  rows: readonly LessonRow[],
): AcademyLesson[] {
  return rows.map(([id, title, summary, expectedMinutes, recording], index) => ({
    id,
    moduleId,
    title,
    summary,
    order: moduleOrder * 100 + index + 1,
    contentVersion: recording?.contentVersion ?? 1,
    expectedMinutes,
    status: recording ? 'ready' : 'production',
    media: recording?.media,
  }));
}

/** A module with its lessons, both in the order in which they are shown. */
interface ModuleContent extends Omit<AcademyModule, 'order'> {
  lessons: readonly LessonRow[];
}

// biome-ignore format: two lines a lesson, its summary in the second
const contents: readonly ModuleContent[] = [
  {
    id: 'getting-started',
    icon: 'folder-doc',
    title: 'Primeiros passos e projetos',
    summary: 'Instalação, acesso e organização do trabalho no Velunor.',
    lessons: [
      ['start-install-pwa', 'Instalar o Velunor no aparelho',
        'Instale o Velunor na tela inicial do celular e abra-o como aplicativo.', 3],
      ['start-home-overview', 'Conhecer a tela inicial',
        'Encontre na tela inicial os atalhos para projetos, mapa e ferramentas.', 3],
      ['start-new-project', 'Criar um novo projeto',
        'Crie um projeto e escolha por onde os pontos vão entrar.', 3],
      ['start-ready-example', 'Explorar o exemplo pronto',
        'Abra o exemplo pronto e percorra um levantamento completo até os documentos.', 3],
      ['start-saved-projects', 'Abrir projetos salvos',
        'Abra, renomeie e exclua os projetos guardados no aparelho.', 3],
      ['start-project-origins', 'Escolher a origem do levantamento',
        'Compare arquivo, satélite, CAD e lançamento manual e escolha a origem certa.', 4],
      ['start-navigation-flow', 'Navegar pelo fluxo técnico',
        'Avance e volte entre as etapas do projeto sem perder o que já foi preenchido.', 4],
      ['start-support', 'Acessar suporte e ajuda',
        'Fale com o suporte e reabra o tutorial quando surgir uma dúvida.', 2],
      ['start-safe-demo-data', 'Preparar um projeto de treinamento',
        'Monte um projeto de treino com dados fictícios e pratique sem risco.', 3],
    ],
  },
  {
    id: 'imports-points',
    icon: 'file-import',
    title: 'Importação e pontos',
    summary: 'Da coletora e das planilhas até o perímetro conferido.',
    lessons: [
      ['import-landstar', 'Importar LandStar 7 e 8',
        'Importe o relatório da coletora LandStar e confira os pontos lidos.', 5],
      ['import-ods', 'Importar planilha ODS',
        'Importe uma planilha ODS, inclusive no modelo do SIGEF, e revise os dados trazidos.', 5],
      ['import-sigef-pdf', 'Importar memorial SIGEF em PDF',
        'Importe o memorial do SIGEF em PDF e recupere os vértices com os códigos originais.', 6],
      ['import-csv-text', 'Importar CSV, TXT, DAT e ASC',
        'Importe arquivos de texto e confirme separador, colunas e unidade.', 5],
      ['import-kml', 'Importar pontos de um KML',
        'Importe um KML e converta suas coordenadas geográficas em pontos UTM.', 4],
      ['import-vector-layer', 'Adicionar GeoJSON e qgis2web ao mapa',
        'Adicione ao mapa suas próprias camadas em GeoJSON ou exportadas pelo qgis2web.', 5],
      ['import-column-mapping', 'Mapear colunas manualmente',
        'Indique qual coluna traz nome, este, norte e altitude quando o arquivo foge do padrão.', 6],
      ['import-preview-warnings', 'Revisar a prévia da importação',
        'Leia os avisos da prévia e corrija o arquivo antes de continuar.', 4],
      ['points-review-rename', 'Conferir e renomear pontos',
        'Confira a solução de cada ponto e renomeie vários de uma vez em sequência.', 5],
      ['points-select-order', 'Selecionar e ordenar o perímetro',
        'Selecione os vértices da divisa e coloque-os na ordem do caminhamento.', 6],
    ],
  },
  {
    id: 'manual-property',
    icon: 'edit',
    title: 'Projeto manual e cadastro',
    summary: 'Lançamento manual, dados do imóvel e identidade técnica.',
    lessons: [
      ['manual-utm-vertices', 'Criar vértices por coordenadas UTM',
        'Digite as coordenadas UTM de cada vértice e veja o polígono se formar.', 6],
      ['manual-gps-capture', 'Capturar um vértice pelo GPS',
        'Capture a posição atual como vértice e avalie a precisão antes de aceitar.', 5],
      ['manual-send-satellite', 'Lançar os pontos no satélite',
        'Leve os pontos digitados para o mapa e compare-os com a imagem.', 4],
      ['manual-use-project', 'Usar a área manual como projeto',
        'Transforme a área digitada em projeto e siga para os documentos.', 3],
      ['property-identification', 'Preencher imóvel e proprietário',
        'Preencha nome do imóvel, matrícula, proprietário e CPF ou CNPJ.', 5],
      ['property-location-service', 'Preencher localização e serviço',
        'Informe município, UF, comarca e o tipo de serviço do levantamento.', 5],
      ['property-technician', 'Cadastrar o responsável técnico',
        'Cadastre o responsável técnico com registro no conselho e ART.', 5],
      ['property-company-identity', 'Configurar a identidade da empresa',
        'Configure nome e logotipo da empresa para que saiam nos documentos.', 5],
      ['property-signature-stamp', 'Configurar assinatura, carimbo e timbre',
        'Adicione assinatura, carimbo e papel timbrado e confira como ficam impressos.', 6],
      ['property-neighbors', 'Informar os confrontantes',
        'Informe quem confronta com cada lado do perímetro, vértice a vértice.', 5],
    ],
  },
  {
    id: 'map-satellite',
    icon: 'satellite',
    title: 'Mapa e satélite',
    summary: 'Desenho, edição, medição e exportação diretamente no mapa.',
    lessons: [
      ['map-search-location', 'Buscar uma localização no mapa',
        'Busque um município, endereço ou coordenada e centralize o mapa nele.', 3],
      ['map-draw-area', 'Desenhar uma área no satélite',
        'Toque no mapa para criar os vértices e acompanhe área e perímetro ao vivo.', 5],
      ['map-edit-vertices', 'Editar e excluir vértices',
        'Arraste, insira e exclua vértices até o desenho acompanhar a divisa.', 5],
      ['map-pan-zoom', 'Mover e aproximar o mapa',
        'Mova, aproxime e afaste o mapa sem alterar o desenho.', 3],
      ['map-utm-target', 'Adicionar uma coordenada UTM',
        'Digite uma coordenada UTM e marque o ponto exato no mapa.', 5],
      ['map-nearest-vertex', 'Localizar o vértice mais próximo',
        'Descubra qual vértice está mais perto de você e a que distância.', 4],
      ['map-public-select', 'Selecionar uma feição pública',
        'Toque em um imóvel das bases públicas e veja seus dados e sua geometria.', 5],
      ['map-navigation-mode', 'Navegar até um vértice',
        'Siga a direção e a distância indicadas até chegar ao vértice escolhido.', 5],
      ['map-overlay-profile', 'Usar planta sobreposta e elevação',
        'Sobreponha a planta à imagem e gere o perfil de elevação do terreno.', 7],
      ['map-export-use-project', 'Exportar ou usar a área desenhada',
        'Exporte a área desenhada ou continue com ela como projeto.', 5],
    ],
  },
  {
    id: 'official-layers',
    icon: 'landmark',
    title: 'Bases fundiárias e ambientais',
    summary: 'Consulta e interpretação das camadas disponíveis no aplicativo.',
    lessons: [
      ['layers-panel-opacity', 'Controlar camadas e opacidade',
        'Ligue as camadas de que precisa e ajuste a opacidade de cada uma.', 4],
      ['layers-car', 'Consultar imóveis do CAR',
        'Consulte os imóveis do Cadastro Ambiental Rural e interprete a situação de cada um.', 5],
      ['layers-sigef', 'Consultar parcelas SIGEF',
        'Consulte as parcelas certificadas no SIGEF vizinhas ao seu levantamento.', 5],
      ['layers-snci-incra', 'Consultar SNCI e assentamentos INCRA',
        'Verifique certificações antigas do SNCI e projetos de assentamento do INCRA.', 6],
      ['layers-ibge', 'Usar limites do IBGE',
        'Confirme em qual município está o imóvel com os limites do IBGE.', 4],
      ['layers-environmental', 'Consultar ICMBio, FUNAI e IBAMA',
        'Verifique unidades de conservação, terras indígenas e embargos sobre a área.', 6],
      ['layers-prodes', 'Consultar PRODES e gerar relatório',
        'Analise o desmatamento mapeado pelo PRODES e gere o relatório da área.', 6],
      ['layers-iterpa', 'Consultar glebas estaduais ITERPA',
        'Consulte as glebas estaduais do Pará e veja em qual delas está o imóvel.', 4],
      ['layers-property-search', 'Buscar imóvel por CAR ou SIGEF',
        'Busque um imóvel pelo código do CAR ou do SIGEF e abra-o no mapa.', 5],
      ['layers-dossier-monitoring', 'Abrir dossiê e monitorar fazendas',
        'Abra o dossiê de uma fazenda e acompanhe os alertas sobre ela.', 7],
    ],
  },
  {
    id: 'field-offline',
    icon: 'gnss',
    title: 'Campo, GPS e offline',
    summary: 'Operação GNSS, trilhas e preparação do aparelho sem internet.',
    lessons: [
      ['field-gps-location', 'Usar minha localização GNSS',
        'Ative a localização e interprete a precisão informada pelo aparelho.', 4],
      ['field-stakeout', 'Fazer locação de um ponto',
        'Leve um ponto do projeto para o terreno com a locação guiada.', 6],
      ['field-track-record', 'Gravar uma trilha de campo',
        'Grave o caminho percorrido e acompanhe distância e tempo.', 5],
      ['field-track-background', 'Gravar trilha em segundo plano',
        'Prepare o aparelho para continuar a gravação com a tela apagada.', 5],
      ['field-track-pause-markers', 'Pausar e marcar vértices na trilha',
        'Pause a gravação e marque os vértices por onde você passar.', 5],
      ['field-track-photos', 'Registrar fotos georreferenciadas',
        'Registre fotos com a posição e encontre-as depois ao longo da trilha.', 5],
      ['field-track-area-export', 'Usar e exportar a trilha',
        'Transforme a trilha em área ou exporte-a em GPX, KML, DXF ou Shapefile.', 6],
      ['field-mode-packages', 'Preparar o modo campo e pacotes offline',
        'Baixe antes da viagem os pacotes de dados da região do trabalho.', 6],
      ['field-satellite-offline', 'Baixar satélite para uso offline',
        'Baixe as imagens de satélite da área e confira-as sem internet.', 5],
      ['field-utm-sun', 'Usar UTM ao vivo, bússola e sol',
        'Leia sua posição em UTM e oriente-se pela bússola e pelo sol.', 6],
    ],
  },
  {
    id: 'subdivision',
    icon: 'map-grid',
    title: 'Loteamento e subdivisão',
    summary: 'Métodos de divisão, ajustes, edição e entrega das parcelas.',
    lessons: [
      ['division-equal', 'Dividir em partes iguais',
        'Divida a gleba em lotes de mesma área informando só a quantidade.', 5],
      ['division-grid', 'Dividir por linhas e colunas',
        'Monte uma malha de lotes definindo o número de linhas e colunas.', 6],
      ['division-percent', 'Dividir por percentuais',
        'Reparta a área pelo percentual que cabe a cada herdeiro ou sócio.', 5],
      ['division-custom', 'Definir áreas personalizadas',
        'Defina a área de cada lote e confira o que sobra da gleba.', 6],
      ['division-fixed', 'Criar lotes de área fixa',
        'Crie tantos lotes de uma mesma área quantos couberem na gleba.', 6],
      ['division-area-front', 'Dividir por área e frente',
        'Combine área do lote e frente mínima para a via no mesmo cálculo.', 7],
      ['division-azimuth-road', 'Orientar cortes e selecionar a via',
        'Escolha o azimute dos cortes e indique o lado que dá para a via.', 6],
      ['division-adjust-style', 'Ajustar, nomear e colorir lotes',
        'Ajuste as divisas e dê nome e cor a cada lote.', 5],
      ['division-apply-edit', 'Aplicar, editar e ressubdividir',
        'Aplique a divisão ao mapa, edite um lote e divida-o de novo.', 7],
      ['division-export-documents', 'Exportar e documentar a subdivisão',
        'Exporte a planta da subdivisão e gere os documentos de cada lote.', 7],
    ],
  },
  {
    id: 'cad',
    icon: 'map-polygon',
    title: 'CAD topográfico',
    summary: 'Ferramentas de desenho técnico, COGO, DXF e locação.',
    lessons: [
      ['cad-interface-layers', 'Conhecer o CAD e suas camadas',
        'Conheça a barra de ferramentas e organize o desenho em camadas.', 5],
      ['cad-polygon-line', 'Desenhar polígonos e linhas',
        'Desenhe polígonos e linhas sobre o mapa e feche o perímetro.', 6],
      ['cad-point-circle-arc', 'Criar ponto, círculo e arco',
        'Crie pontos, círculos e arcos com medidas exatas.', 7],
      ['cad-text-selection', 'Inserir texto e selecionar objetos',
        'Insira textos e selecione objetos um a um ou por janela.', 6],
      ['cad-snap-cogo', 'Usar SNAP e COGO',
        'Prenda o cursor aos vértices e lance lados por azimute e distância.', 7],
      ['cad-trim-offset', 'Aparar, estender e criar offset',
        'Apare e estenda linhas e crie paralelas na distância certa.', 8],
      ['cad-stakeout-edit', 'Editar vértices e fazer locação',
        'Corrija vértices do desenho e leve-os ao terreno com a locação.', 7],
      ['cad-table-cleanup', 'Tabela UTM, desfazer e limpar',
        'Confira a tabela de coordenadas UTM, desfaça passos e limpe o desenho.', 5],
      ['cad-dxf', 'Importar e exportar DXF',
        'Importe um DXF, trabalhe sobre ele e exporte-o para outro programa de CAD.', 7],
      ['cad-lot-plant-memorial', 'Lotear e enviar o CAD para documentos',
        'Loteie no CAD e envie o perímetro para a planta e o memorial.', 8],
    ],
  },
  {
    id: 'quality-delivery',
    icon: 'package',
    title: 'Qualidade, documentos e entrega',
    summary: 'Diagnóstico, documentos técnicos, SIGEF e pacotes finais.',
    lessons: [
      ['result-preview', 'Revisar planta e memorial',
        'Revise a planta e o memorial na tela antes de exportar.', 5],
      ['result-validation', 'Interpretar a validação do polígono',
        'Interprete cada item da validação e saiba o que corrigir no perímetro.', 6],
      ['diagnosis', 'Executar o diagnóstico técnico',
        'Execute o diagnóstico e resolva os pontos de atenção antes da entrega.', 6],
      ['quality-gnss', 'Analisar a qualidade GNSS/RTK',
        'Analise soluções, PDOP e precisões e encontre os pontos a reocupar.', 7],
      ['photo-report', 'Montar o relatório fotográfico',
        'Associe fotos aos vértices e monte o relatório fotográfico.', 6],
      ['delivery-packages', 'Escolher o pacote de entrega',
        'Escolha o pacote certo para o cartório, o INCRA ou o cliente.', 5],
      ['export-core-documents', 'Exportar planta e memorial',
        'Exporte planta e memorial em PDF e compartilhe-os pelo celular.', 7],
      ['export-data-files', 'Exportar CSV e KML',
        'Exporte as coordenadas em CSV e o perímetro em KML.', 5],
      ['export-sigef', 'Gerar planta, memorial e ODS SIGEF',
        'Complete os dados exigidos e gere os arquivos no padrão do SIGEF.', 8],
      ['export-zip-formal', 'Gerar ZIP e documentos complementares',
        'Gere laudo, anuência e requerimento e reúna tudo em um único ZIP.', 8],
    ],
  },
];

export const academyModules: readonly AcademyModule[] = contents.map(({ lessons, ...module }, index) => ({
  ...module,
  order: index + 1,
}));

export const academyLessons: readonly AcademyLesson[] = contents.flatMap(({ id, lessons }, index) =>
  buildModuleLessons(id, index + 1, lessons),
);
