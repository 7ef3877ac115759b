/*
 * Shows the soil estimate for a property: its texture class, its probable soil group, and the
 * shares of clay, silt and sand as a bar with a legend. The sample is reduced to fractions, which
 * are then classified; bar and legend read one shared list and so show the same numbers in the
 * same order.
 */
import { formatDecimal } from '../../../core/format/format';
import type { SoilSample } from '../../sources/soil';
import { classifySoilTexture, nameSoilGroup, readSoilFractions, soilFractionNames } from '../soilTexture';
import { MutedNote, type SourceCardProps, SourceSection, Unavailable } from './DossierSection';
import styles from './dossier.module.css';

/**
 * The keys must be the fraction names that `soilFractionNames` lists, as they are looked up by
 * them.
 */
const fractionColors = { clay: '#f97316', silt: '#93c5fd', sand: '#fbbf24' };

export function DossierSoilCard({ source }: SourceCardProps<SoilSample>) {
  return (
    <SourceSection
      icon="🟤"
      title="Solo"
      accent="#f97316"
      source={source}
      lines={3}
      missing={<Unavailable what="Solo" />}
    >
      {(sample) => <Soil sample={sample} />}
    </SourceSection>
  );
}

function Soil({ sample }: { sample: SoilSample }) {
  const { wrb, wrbProbabilidade } = sample;
  const given = readSoilFractions(sample);
  const texture = classifySoilTexture(given);
  // The fractions of the classified texture win. Where no texture could be told, the class line
  // disappears but the bar still shows the fractions as they were read.
  const shares = soilFractionNames.map(([fraction, name]) => ({
    name,
    percent: (texture ?? given)[fraction],
    color: fractionColors[fraction],
  }));
  // A probability of 0 is printed; only null hides it.
  return (
    <>
      {texture && (
        <p>
          <strong className={styles.big}>{texture.classe}</strong> textura {texture.grupamento}
        </p>
      )}
      {wrb && (
        <p>
          Classe provável: {nameSoilGroup(wrb)}
          {wrbProbabilidade !== null && ` (${wrbProbabilidade}%)`}
        </p>
      )}
      <div className={styles.shares} aria-hidden="true">
        {shares.map(({ name, percent, color }) => (
          <span key={name} style={{ width: `${percent}%`, background: color }} />
        ))}
      </div>
      <ul className={styles.legend}>
        {shares.map(({ name, percent, color }) => (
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
