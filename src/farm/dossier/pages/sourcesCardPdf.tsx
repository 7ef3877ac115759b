/*
 * Draws the PDF card that names the sources of a dossier and the day each one was consulted. The
 * input is first flattened into one entry per asked source, and that one list feeds both the grid
 * and the statement below it, so the two agree on who answered. A source without `fetchedAt`
 * leaves no cell in the grid and is left to the statement.
 */
import { Text, View } from '@react-pdf/renderer';
import { formatShortDate } from '../../../core/dates';
import { CardHeader, ShadowCard } from '../../../print/pulseCards';
import { boldFace, oneLine, pulsePalette as palette, pulseStyles, sized } from '../../../print/pulseKit';
import { askedSources, nameAskedSources } from '../dossierSourceNames';
import type { FarmDossierInput } from '../farmDossier';

interface SourceAnswer {
  name: string;
  /** None without an answer. */
  fetchedAt?: number;
}

const styles = {
  source: { width: '33.33%', marginBottom: 6 },
  name: { ...boldFace, ...sized(7.5), color: palette.ink },
  day: { ...sized(6.5), color: palette.faint },
  statement: { ...sized(6.5, 1.4), ...oneLine, maxLines: 4, fontStyle: 'italic', color: palette.faint },
} as const;

export function SourcesCard({ input }: { input: FarmDossierInput }) {
  const answers = listAnswers(input);
  return (
    <ShadowCard style={{ marginTop: 12 }}>
      <CardHeader icon="fontes" title="FONTES E METODOLOGIA" />
      <View style={{ ...pulseStyles.row, flexWrap: 'wrap' }}>
        {answers.map(
          ({ name, fetchedAt }) =>
            fetchedAt !== undefined && (
              <View key={name} style={styles.source}>
                <Text style={styles.name}>{name}</Text>
                <Text style={styles.day}>{`consultado em ${formatShortDate(fetchedAt)}`}</Text>
              </View>
            ),
        )}
      </View>
      <View style={pulseStyles.divider} />
      <Text style={styles.statement}>
        {`Documento informativo gerado pelo Velunor ${describeBasis(answers)}. Não substitui certidões oficiais, matrícula, georreferenciamento ou laudo de responsável técnico.`}
      </Text>
    </ShadowCard>
  );
}

/**
 * Keeps the order of `askedSources`. A source that is absent from the input still gets an entry,
 * with `fetchedAt` undefined, because `describeBasis` has to count and name it.
 */
const listAnswers = (input: FarmDossierInput): SourceAnswer[] =>
  askedSources.map(({ name, isDaily, key }) => ({
    name: isDaily ? `${name} (diária)` : name,
    fetchedAt: input[key]?.fetchedAt,
  }));

/** What the dossier rests on: a source that kept silent is no source of it. */
function describeBasis(answers: readonly SourceAnswer[]): string {
  const silent = answers.filter(({ fetchedAt }) => fetchedAt === undefined).map(({ name }) => name);
  if (silent.length === 0) {
    return `com dados públicos oficiais (${nameAskedSources('; ', ' — atualização diária')})`;
  }
  // Only reached when somebody is silent. Without this case the last line would point to "fontes
  // acima" over an empty grid. With just A and B silent, that line ends in `A; B`.
  if (silent.length === answers.length) return 'sem dados: nenhuma fonte respondeu até a emissão';
  return `com dados públicos oficiais das fontes acima; sem resposta até a emissão: ${silent.join('; ')}`;
}
