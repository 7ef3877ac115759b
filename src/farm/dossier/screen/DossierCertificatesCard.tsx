/*
 * Lists the official documents as links to the bodies that issue them. The entries come from an
 * imported list and no source is asked, so the card uses the bare `DossierSection`, without a
 * stamp or a loading state.
 */
import { officialDocuments } from '../officialDocuments';
import { DossierSection, MutedNote } from './DossierSection';
import styles from './dossier.module.css';

/**
 * `titulo` is the React key and has to be unique in the list. An entry without `precoConcorrente`
 * shows GRÁTIS alone, with no struck-out price before it.
 */
export function DossierCertificatesCard() {
  return (
    <DossierSection icon="📜" title="Certidões do imóvel — GRÁTIS na fonte" accent="#a78bfa">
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
    </DossierSection>
  );
}
