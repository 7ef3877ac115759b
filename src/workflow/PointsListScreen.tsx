import { useState } from 'react';
import { countOf } from '../core/format/format';
import type { ParsedData, SurveyInfo, SurveyPoint, VertexSource } from '../core/records';
import { isFixedSolution } from '../core/survey/gnssSolution';
import { isHeightKnown } from '../core/survey/vertexHeights';
import { listVertexSources, vertexSourceOf } from '../core/survey/vertexSources';
import { readCoordinateSystem } from '../core/systems/coordinateSystem';
import { hasGnssAlert } from '../quality/gnss/gnssAlerts';
import { Button } from '../ui/Button';
import { StatCard, StatRow } from '../ui/Card';
import { Icon } from '../ui/drawing/icons';
import { type CoordinateSystemChoice, chosenCoordinateSystem } from '../ui/fields/CoordinateSystemFields';
import { SearchField } from '../ui/fields/Field';
import { ZoneCard } from '../ui/fields/ZoneCard';
import { MapButton } from '../ui/MapButton';
import { Notice } from '../ui/Notice';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import { AutoRenamePanel } from './AutoRenamePanel';
import { PointCard, showsFullBadge } from './PointCard';
import styles from './PointsListScreen.module.css';
import { renamePoint } from './pointNames';
import { filterByName, NoSuchPoint } from './pointSearch';

interface PointsListScreenProps {
  data: ParsedData;
  onChangePoints: (points: SurveyPoint[]) => void;
  /** With the system that the user named for a survey whose zone was a guess. */
  onChangeSystem: (coordinateSystem: string) => void;
  /** Given when the coordinates were typed. */
  onCorrect?: () => void;
  onShowOnMap?: () => void;
  onNext: () => void;
  onBack: () => void;
}

/** From here on a list is searched rather than scrolled. */
const longListLength = 10;

/** Every point of the survey with its quality, before the perimeter is chosen. */
export function PointsListScreen({
  data,
  onChangePoints,
  onChangeSystem,
  onCorrect,
  onShowOnMap,
  onNext,
  onBack,
}: PointsListScreenProps) {
  const { info, points } = data;
  const [search, setSearch] = useState('');
  const listed = filterByName(points, search);
  const places = new Map(points.map(({ id }, index) => [id, index + 1]));
  return (
    <WizardScreen
      title="Pontos Encontrados"
      subtitle={<span className={styles.survey}>{info.name}</span>}
      onBack={onBack}
      aside={onShowOnMap && <MapButton onClick={onShowOnMap} />}
      footer={
        <Button variant="primary" block onClick={onNext}>
          Selecionar Pontos do Perímetro →
        </Button>
      }
    >
      <SurveySummary data={data} />
      <GuessedZone info={info} onChange={onChangeSystem} />
      {onCorrect && (
        <Button block icon={<Icon name="edit" size={18} />} onClick={onCorrect}>
          Corrigir coordenadas
        </Button>
      )}
      {points.length > 0 && <AutoRenamePanel points={points} onChange={onChangePoints} />}
      {points.length > longListLength && (
        <SearchField label="Buscar ponto" placeholder="Buscar ponto..." value={search} onChange={setSearch} />
      )}
      {listed.length === 0 && search && <NoSuchPoint search={search} />}
      <WindowedList
        items={listed}
        idOf={({ id }) => id}
        estimateHeight={(point) => (showsFullBadge(point) ? 270 : 142)}
        renderItem={(point) => (
          <PointCard
            point={point}
            position={places.get(point.id)!}
            onRename={(name) => onChangePoints(renamePoint(points, point.id, name))}
          />
        )}
      />
    </WizardScreen>
  );
}

/** How many points there are, and how many of them need a look. */
export function SurveySummary({ data }: { data: ParsedData }) {
  const { info, points } = data;
  const fixedCount = points.filter(isFixedSolution).length;
  const alertCount = points.filter(hasGnssAlert).length;
  const heightless = points.filter((point) => !isHeightKnown(point));
  // Points traced on the map take their heights from the relief.
  const lacksRelief = heightless.every((point) => vertexSourceOf(point) === 'traced');
  return (
    <>
      <StatRow>
        <StatCard label="Pontos" value={points.length} />
        <StatCard label="Fixo" value={fixedCount} color="var(--green)" />
        <StatCard
          label="Alertas"
          value={alertCount}
          color={alertCount > 0 ? 'var(--amber)' : 'var(--text-faint)'}
        />
        <StatCard label={nameSystem(info.coordinateSystem)} value={describeSurveyKind(data)} />
      </StatRow>
      {alertCount > 0 && (
        <Notice tone="warn">
          <strong>{countOf(alertCount, 'ponto')}</strong> com qualidade GNSS abaixo do recomendado. Revise
          antes de usar no perímetro.
        </Notice>
      )}
      {heightless.length > 0 && (
        <Notice tone="warn">
          <strong>{countOf(heightless.length, 'ponto')}</strong> sem altitude
          {lacksRelief && ': o relevo não foi lido'}. Os documentos saem sem ela.
        </Notice>
      )}
    </>
  );
}

/** "SIRGAS 2000 / UTM": for the zone there is no room. */
const nameSystem = (coordinateSystem: string) => coordinateSystem.trim().split(/\s+/, 4).join(' ');

const kindOfSource: Record<VertexSource, string> = {
  measured: 'Arquivo',
  file: 'Arquivo',
  typed: 'Digitado',
  walked: 'GPS',
  traced: 'Mapa',
  registry: 'Base pública',
  divided: 'Divisão',
  computed: 'CAD',
  sketched: 'CAD',
};

/** "CSV", "Digitado": what the survey was read from, in a word. */
export function describeSurveyKind({ fileKind, format, points }: ParsedData): string {
  if (fileKind) return fileKind;
  // Projects of earlier versions name no other file.
  if (format !== 'LS7') return format === 'ODS' ? 'ODS' : 'PDF SIGEF';
  const [source = 'file'] = listVertexSources(points);
  return kindOfSource[source];
}

interface GuessedZoneProps {
  info: SurveyInfo;
  onChange: (coordinateSystem: string) => void;
}

/** Asks for the zone that nobody named. Stays until the screen is left, so that a slip can be put right. */
export function GuessedZone({ info, onChange }: GuessedZoneProps) {
  const [choice, setChoice] = useState(() => proposeSystem(info));
  if (!choice) return null;
  return (
    <ZoneCard
      choice={choice}
      onChange={(next) => {
        setChoice(next);
        const chosen = chosenCoordinateSystem(next);
        if (chosen) onChange(chosen);
      }}
    />
  );
}

/** The guess as a choice to confirm or change; none where the zone is known. */
function proposeSystem({ coordinateSystem, isZoneGuessed }: SurveyInfo): CoordinateSystemChoice | undefined {
  if (!isZoneGuessed) return undefined;
  const { datum, zone, hemisphere } = readCoordinateSystem(coordinateSystem);
  const number = String(Number.parseInt(zone, 10));
  return { datum: datum || 'SIRGAS 2000', zone: number, hemisphere, isGuess: true };
}
