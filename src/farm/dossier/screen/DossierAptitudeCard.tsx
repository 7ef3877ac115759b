/*
 * Shows the Embrapa answer on the land's aptitude, with its plain wording in bold, the `aptidao`
 * value as code beside it, and a paragraph for each text of `describeAptitude`.
 */
import { describeAptitude, type LandAptitude } from '../../sources/landAptitude';
import { MutedNote, type SourceCardProps, SourceSection, Unavailable } from './DossierSection';

/**
 * An empty wording or code is simply left out. The texts serve as React keys, so they must differ
 * within one answer.
 */
export function DossierAptitudeCard({ source }: SourceCardProps<LandAptitude>) {
  return (
    <SourceSection
      icon="🌾"
      title="Aptidão agrícola (Embrapa)"
      accent="#facc15"
      source={source}
      lines={2}
      missing={<Unavailable what="Aptidão" />}
    >
      {(aptitude) => (
        <>
          <p>
            {aptitude.aptidaoLeigo && <strong>{aptitude.aptidaoLeigo}</strong>}{' '}
            {aptitude.aptidao && <code>{aptitude.aptidao}</code>}
          </p>
          {describeAptitude(aptitude).map((text) => (
            <p key={text}>{text}</p>
          ))}
          <MutedNote>Embrapa — Aptidão Agrícola das Terras do Brasil (1:500.000).</MutedNote>
        </>
      )}
    </SourceSection>
  );
}
