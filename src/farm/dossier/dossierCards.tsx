/*
 * Draws the bodies of the dossier's sections on the screen. The cards load nothing themselves:
 * those with a source receive its load state, read the answer only when the state is 'ok', and
 * otherwise show a short note. Mining and warehouses also tell an answer that found nothing from a
 * source that gave none. Charts are plain SVG whose coordinates are worked out here, and the
 * climate card hands its summary back to the caller for the CSV.
 */
import { countOf, formatDecimal } from '../../core/format';
import { isOnline } from '../../platform/connectivity';
import { isFieldMode } from '../../platform/fieldMode';
import { Button } from '../../ui/Button';
import { isYoungerThan } from '../dossierCache';
import { formatDay } from '../farmTexts';
import type { NdviSeries } from '../ndvi';
import { type ClimateSummary, climateFigureDays, countRainDays, rainyDayMm } from '../sources/climate';
import { endOfOldFirePeriod, type FireSpotsSummary, fireReachKm } from '../sources/fireSpots';
import { describeAptitude, type LandAptitude } from '../sources/landAptitude';
import {
  aroundFarmNote,
  highlightedMineralFamilies,
  type MiningProcess,
  nameMiningProcess,
} from '../sources/mining';
import type { SoilSample } from '../sources/soil';
import { type Warehouse, warehouseRadiusKm } from '../sources/warehouses';
import styles from './dossier.module.css';
import { MutedNote } from './dossierParts';
import { officialDocuments } from './officialDocuments';
import { classifySoilTexture, wrbToSibcsNames } from './soilTexture';
import type { DossierLoadState } from './useDossierLoader';

/** One card body a source, once it has answered or failed. */
interface CardProps<Data> {
  /**
   * Only the 'ok' state carries a value, so a card has to check the state before reading it; the
   * early returns below also narrow the type.
   */
  source: DossierLoadState<Data>;
}

/**
 * Limits for the lists on the screen. The mining card says how many processes it leaves out, while
 * the warehouse card just shows the first ones in the order received.
 */
const shownProcesses = 12;
const shownWarehouses = 5;
const green = '#34d399';
const amber = '#fbbf24';
const red = '#f87171';

/**
 * A Map keeps the order of insertion, so the families come out in the order of their first
 * process: gold, sand, gold gives gold 2, then sand 1.
 */
function countFamilies(processes: readonly MiningProcess[]): [family: string, count: number][] {
  const counts = new Map<string, number>();
  for (const { familia } of processes) counts.set(familia, (counts.get(familia) ?? 0) + 1);
  return [...counts];
}

/**
 * Field mode is asked about first, since with it on, the advice is to turn it off whatever the
 * connection. The answer is read while rendering, so a change of connection shows only at the next
 * render.
 */
function adviseAgain(): string {
  if (isFieldMode()) return 'desative o modo campo para consultar';
  return isOnline() ? 'tente de novo mais tarde' : 'tente com internet';
}

function Unavailable({ what }: { what: string }) {
  const advice = adviseAgain();
  return (
    <MutedNote>
      {what} indisponível agora — {advice}.
    </MutedNote>
  );
}

export function DossierMiningCard({ source }: CardProps<MiningProcess[]>) {
  // Has to come before the check for 'ok': an empty answer is good news here, and the next guard
  // would report it as an outage.
  if (source.state === 'vazio') {
    return (
      <div className={styles.good}>
        <strong>✓ Nenhum processo minerário sobre este imóvel</strong>
        <p>Base ANM/SIGMINE com atualização diária.</p>
      </div>
    );
  }
  if (source.state !== 'ok') return <Unavailable what="ANM" />;
  const processes = source.value.data;
  // Negative when the list is short: 15 processes leave 3 to mention, 7 give -5 and no line.
  const others = processes.length - shownProcesses;
  // The first process speaks for the whole list: its emVolta decides between "na região" and "no
  // imóvel" and whether the note about the surroundings appears, so one list must not mix the two
  // kinds. The index in the key keeps rows apart when a process number occurs twice.
  return (
    <>
      <ul className={styles.chips}>
        {countFamilies(processes).map(([family, count]) => {
          const isPrecious = highlightedMineralFamilies.includes(family);
          return (
            <li key={family} className={isPrecious ? styles.precious : undefined}>
              {isPrecious && '💎 '}
              {family} ({count})
            </li>
          );
        })}
      </ul>
      <ul className={styles.processes}>
        {processes.slice(0, shownProcesses).map((process, index) => (
          <li key={`${process.processo} ${index}`}>
            <div className={styles.split}>
              <strong>{process.substancia}</strong>
              <span className={styles.muted}>{nameMiningProcess(process)}</span>
            </div>
            <p className={styles.phase}>{process.faseLeigo}</p>
            <p className={styles.muted}>
              {process.titular}
              {process.areaHa !== null && ` · ${formatDecimal(process.areaHa, 1)} ha`}
            </p>
          </li>
        ))}
      </ul>
      {others > 0 && (
        <MutedNote>{`+ ${countOf(others, 'processo')} ${processes[0]?.emVolta ? 'na região' : 'no imóvel'}…`}</MutedNote>
      )}
      {processes[0]?.emVolta && <MutedNote>{aroundFarmNote}</MutedNote>}
    </>
  );
}

function Figure({ value, label }: { value: string; label: string }) {
  return (
    <div className={styles.figure}>
      <strong>{value}</strong>
      <span>{label}</span>
    </div>
  );
}

export function DossierClimateCard({
  source,
  onCsv,
}: CardProps<ClimateSummary> & { onCsv: (summary: ClimateSummary) => void }) {
  if (source.state !== 'ok') return <Unavailable what="Clima" />;
  const { data } = source.value;
  // Takes the latest days, or all of them when the series is shorter. The button below still hands
  // over the whole summary.
  const days = data.dias.slice(-climateFigureDays);
  // The floor of 1 mm avoids dividing by zero in a dry period and keeps drizzle looking small: if
  // the wettest day had 0.4 mm, its bar is 12 units high, not the full 30.
  const top = Math.max(1, ...days.map(({ chuvaMm }) => chuvaMm ?? 0));
  const degrees = (value: number | null) => (value === null ? '—' : `${formatDecimal(value, 0)}°C`);
  return (
    <>
      <div className={styles.figures}>
        <Figure value={degrees(data.tMaxAbs)} label={`Máxima ${climateFigureDays}d`} />
        <Figure value={degrees(data.tMinAbs)} label={`Mínima ${climateFigureDays}d`} />
        <Figure value={`${formatDecimal(data.chuvaTotalMm, 0)} mm`} label={`Chuva ${countRainDays(data)}d`} />
      </div>
      <p className={styles.muted}>Chuva diária · {data.diasComChuva} dia(s) com chuva</p>
      <svg
        className={styles.rain}
        viewBox={`0 0 ${days.length * 6} 34`}
        preserveAspectRatio="none"
        aria-hidden="true"
      >
        {days.map(({ date, chuvaMm }, day) => {
          // Bars stand on y = 32 and rise at most 30 units. With a top of 40 mm, a day of 10 mm is
          // 7.5 high and starts at y = 24.5. Dry days and days without a figure keep a stub of 1,
          // so no day leaves a gap.
          const height = chuvaMm === null ? 1 : Math.max(1, (30 * chuvaMm) / top);
          return (
            <rect
              key={date}
              x={6 * day + 1}
              y={32 - height}
              width="4"
              height={height}
              fill={(chuvaMm ?? 0) >= rainyDayMm ? green : 'rgba(255,255,255,0.22)'}
            />
          );
        })}
      </svg>
      <Button block onClick={() => onCsv(data)}>
        ⬇ Baixar CSV (chuva + temperatura)
      </Button>
    </>
  );
}

export function DossierSoilCard({ source }: CardProps<SoilSample>) {
  if (source.state !== 'ok') return <Unavailable what="Solo" />;
  const { clayPct, sandPct, siltPct, wrb, wrbProbabilidade } = source.value.data;
  // May give no texture; the card then drops the line with the class but still shows the
  // percentages.
  const texture = classifySoilTexture({ clay: clayPct, sand: sandPct, silt: siltPct });
  // Prefers the shares that come with the texture, so that the class and the figures beside it
  // agree, and falls back to the sample's own. The const assertion keeps each row a tuple, so
  // percent is typed as a number and not as a mix with the strings.
  const shares = [
    ['Argila', texture?.clay ?? clayPct, '#f97316'],
    ['Silte', texture?.silt ?? siltPct, '#93c5fd'],
    ['Areia', texture?.sand ?? sandPct, '#fbbf24'],
  ] as const;
  // A wrb name without an entry in the table is shown as it came. The probability is left out only
  // when null, so 0 would still appear.
  return (
    <>
      {texture && (
        <p>
          <strong className={styles.big}>{texture.classe}</strong> textura {texture.grupamento}
        </p>
      )}
      {wrb && (
        <p>
          Classe provável: {wrbToSibcsNames[wrb] ?? wrb}
          {wrbProbabilidade !== null && ` (${wrbProbabilidade}%)`}
        </p>
      )}
      <div className={styles.shares} aria-hidden="true">
        {shares.map(([name, percent, color]) => (
          <span key={name} style={{ width: `${percent}%`, background: color }} />
        ))}
      </div>
      <ul className={styles.legend}>
        {shares.map(([name, percent, color]) => (
          <li key={name}>
            <span style={{ background: color }} /> {name} {formatDecimal(percent, 0)}%
          </li>
        ))}
      </ul>
      <MutedNote>
        Camada 0–5 cm · ISRIC SoilGrids (estimativa por sensoriamento — não substitui análise de laboratório).
      </MutedNote>
    </>
  );
}

export function DossierAptitudeCard({ source }: CardProps<LandAptitude>) {
  if (source.state !== 'ok') return <Unavailable what="Aptidão" />;
  const { aptidaoLeigo, aptidao } = source.value.data;
  // Either name is left out when empty. Each descriptive text serves as its own key, so the texts
  // must differ from one another.
  return (
    <>
      <p>
        {aptidaoLeigo && <strong>{aptidaoLeigo}</strong>} {aptidao && <code>{aptidao}</code>}
      </p>
      {describeAptitude(source.value.data).map((text) => (
        <p key={text}>{text}</p>
      ))}
      <MutedNote>Embrapa — Aptidão Agrícola das Terras do Brasil (1:500.000).</MutedNote>
    </>
  );
}

/** Under months of clouds the last picture is an old one. */
const recentPictureMs = 45 * 86_400_000;

export function DossierNdviCard({ source }: CardProps<NdviSeries>) {
  if (source.state !== 'ok') return <Unavailable what="NDVI" />;
  const { serie, ultimo, coverage } = source.value.data;
  const [first, last] = [serie[0], serie.at(-1)];
  // Two points are the least that make a line: with one, the x below would be 0 divided by 0.
  if (!first || !last || serie.length < 2) return <MutedNote>Série curta demais no período.</MutedNote>;
  // The lower bounds belong to the better colour: 0.6 is green, 0.59 and 0.35 are amber, 0.34 is
  // red.
  const color = ultimo >= 0.6 ? green : ultimo >= 0.35 ? amber : red;
  const values = serie.map(({ ndvi }) => ndvi);
  const least = Math.min(...values);
  // The floor of 0.05 avoids dividing by zero for a flat series and keeps tiny changes from
  // filling the chart. Values from 0.60 to 0.62 rise only 16 of the 40 units.
  const range = Math.max(Math.max(...values) - least, 0.05);
  // SVG counts y downwards, so the least value lies at 48 and the greatest at 8 or lower on the
  // chart. In a series from 0.3 to 0.7, a value of 0.5 falls at 28.
  const height = (value: number) => 48 - (40 * (value - least)) / range;
  // Spaces the points evenly over the 300 units by position and not by date: five points stand at
  // 0, 75, 150, 225 and 300.
  const line = values.map((value, i) => `${(300 * i) / (values.length - 1)},${height(value)}`).join(' ');
  // The polygon closes the line along the bottom edge to fill the area below it. The dot takes its
  // height from ultimo but always stands at the right end, so it meets the line only while ultimo
  // is the last value of serie. The chart is stretched to its box, hence the stroke that does not
  // scale.
  return (
    <>
      <div className={styles.now}>
        <strong style={{ color }}>{formatDecimal(ultimo, 2)}</strong>
        <p>
          vigor da vegetação{' '}
          {isYoungerThan(recentPictureMs, Date.parse(last.date)) ? 'agora' : `em ${formatDay(last.date)}`}
          <span className={styles.muted}>(0 = solo exposto · 1 = mata vigorosa)</span>
        </p>
      </div>
      <div className={styles.series}>
        <svg viewBox="0 0 300 54" preserveAspectRatio="none" aria-hidden="true">
          <polygon points={`0,54 ${line} 300,54`} fill={color} fillOpacity="0.12" />
          <polyline
            points={line}
            fill="none"
            stroke={color}
            strokeWidth="1.8"
            vectorEffect="non-scaling-stroke"
          />
          <circle cx="300" cy={height(ultimo)} r="3" fill={color} />
        </svg>
      </div>
      <div className={styles.split}>
        <span className={styles.muted}>{formatDay(first.date)}</span>
        <span className={styles.muted}>{formatDay(last.date)}</span>
      </div>
      <MutedNote>Média do polígono · INPE Brazil Data Cube ({coverage}) · máscara de nuvem.</MutedNote>
    </>
  );
}

export function DossierFireCard({ source }: CardProps<FireSpotsSummary>) {
  if (source.state !== 'ok') return <Unavailable what="INPE" />;
  const count = source.value.data.focosProximos.length;
  // Set only when the answer is old. The wording then names the day the period ended, and the tick
  // is dropped, since an old answer without fires says nothing about today.
  const lastDay = endOfOldFirePeriod(source.value.fetchedAt);
  if (count === 0) {
    return lastDay ? (
      <p>Nenhum foco de calor nas 48h até {lastDay} (região do imóvel)</p>
    ) : (
      <p className={styles.clear}>✓ Nenhum foco de calor nas últimas 48h (região do imóvel)</p>
    );
  }
  return (
    <div className={styles.bad}>
      <strong>
        🔥 {count} foco(s) de calor em 48h na região{lastDay && ` (até ${lastDay})`}
      </strong>
      <p>INPE · satélite de referência · raio ~{fireReachKm} km do imóvel.</p>
    </div>
  );
}

/**
 * Gives only the destination, by coordinates; the starting point is left to the map service.
 */
const routeAddress = ({ lat, lon }: Warehouse) =>
  `https://www.google.com/maps/dir/?api=1&destination=${lat},${lon}`;

export function DossierWarehousesCard({ source }: CardProps<Warehouse[]>) {
  // An answer with no warehouse in reach, which must be told apart before the next guard takes it
  // for a registry that is not there yet.
  if (source.state === 'vazio')
    return <MutedNote>Nenhum armazém CONAB num raio de {warehouseRadiusKm} km.</MutedNote>;
  if (source.state !== 'ok') return <MutedNote>Cadastro CONAB ainda não sincronizado.</MutedNote>;
  // A capacity of 0 or none is left out together with its separator. Tonnes are shown in
  // thousands, so 12500 reads as 12.5.
  return (
    <ul className={styles.links}>
      {source.value.data.slice(0, shownWarehouses).map((warehouse, index) => (
        <li key={`${warehouse.nome} ${index}`}>
          <a
            href={routeAddress(warehouse)}
            target="_blank"
            rel="noopener noreferrer"
            className={styles.split}
          >
            <span>
              <strong>{warehouse.nome}</strong>
              <span className={styles.muted}>
                {warehouse.municipio}/{warehouse.uf}
                {warehouse.capacidadeT ? ` · ${formatDecimal(warehouse.capacidadeT / 1000, 1)} mil t` : ''}
              </span>
            </span>
            <span className={styles.distance}>{formatDecimal(warehouse.distanciaKm, 1)} km →</span>
          </a>
        </li>
      ))}
    </ul>
  );
}

/**
 * Needs no source, as it lists fixed documents, and so it works offline too, except for following
 * the links. The struck-out price appears only for documents that have one. Titles serve as keys
 * and must be unique.
 */
export function DossierCertificatesCard() {
  return (
    <>
      <ul className={styles.links}>
        {officialDocuments.map(({ titulo, descricao, orgao, url, precoConcorrente, passos }) => (
          <li key={titulo}>
            <a href={url} target="_blank" rel="noopener noreferrer">
              <span className={styles.split}>
                <strong>{titulo}</strong>
                <span className={styles.price}>
                  {precoConcorrente && <s>{precoConcorrente}</s>} <span className={styles.free}>GRÁTIS</span>
                </span>
              </span>
              <span>{descricao}</span>
              <span className={styles.muted}>
                {orgao} · {passos}
              </span>
            </a>
          </li>
        ))}
      </ul>
      <MutedNote>
        Links oficiais do governo — emissão direto na fonte, sem intermediário. Certidões em nome do titular
        (CCIR, CNDIR) exigem login gov.br/dados pessoais por regra do órgão — quem vende isso "pronto" só faz
        esse mesmo passo por você. O resumo consolidado sai aqui no botão "Relatório em PDF".
      </MutedNote>
    </>
  );
}
