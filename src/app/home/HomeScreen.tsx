import { type ComponentType, type ReactNode, useEffect, useId, useState } from 'react';
import { accountDeletionPolicyUrl, privacyPolicyUrl } from '../../account/legalPages';
import type { PublicFeature } from '../../core/publicFeature';
import { appVersion } from '../../platform/appVersion';
import { getUserScope } from '../../platform/userScope';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/icons';
import { MobileFrame } from '../../ui/MobileFrame';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { FarmTile } from './FarmTile';
import styles from './HomeScreen.module.css';
import {
  homeMapFeatures,
  homeRegistryLayers,
  homeSourceBadges,
  homeWorks,
  type MapShortcut,
} from './homeContent';
import { Pictogram } from './homePictograms';
import {
  AcademyCard,
  CadEditorCard,
  EnvironmentalLayersButton,
  HomeFeatureCard,
  MapCard,
  QuickTile,
  ToolCard,
} from './homeTiles';

/** With a phone's enlarged type the longest word is wider than the screen: the title shrinks until it fits. */
function fitWords(title: HTMLElement | null) {
  if (!title) return;
  const fit = () => {
    title.style.removeProperty('--fit');
    const share = title.clientWidth / title.scrollWidth;
    // The style sheet multiplies its size by this share. A size in pixels would be enlarged by the phone again.
    if (share < 1) title.style.setProperty('--fit', share.toFixed(3));
  };
  // Within the observer's own turn the browser would report the changed height as an error.
  const sizes = new ResizeObserver(() => requestAnimationFrame(fit));
  sizes.observe(title.parentElement!);
  return () => sizes.disconnect();
}

interface HomeScreenProps {
  /** What the user worked on last. */
  lastProject?: { name: string; onContinue: () => void };
  onNewProject: () => void;
  onImport: () => void;
  onSatelliteDraw: (shortcut: MapShortcut) => void;
  /** Opens the map on these features, or on its usual view when there are none. */
  onShowOnMap: (features: PublicFeature[]) => void;
  onExample?: () => void;
  onShowTour?: () => void;
  onOpenAcademy?: () => void;
  /** Given only when accounts are available. */
  onOpenAccount?: () => void;
  isAuthenticated?: boolean;
}

export function HomeScreen({
  lastProject,
  onNewProject,
  onImport,
  onSatelliteDraw,
  onShowOnMap,
  onExample,
  onShowTour,
  onOpenAcademy,
  onOpenAccount,
  isAuthenticated = false,
}: HomeScreenProps) {
  useRepaint();
  const openMap = () => onSatelliteDraw({});
  return (
    <MobileFrame>
      <div className={styles.screen}>
        <Header {...{ onOpenAccount, isAuthenticated, onShowTour }} />
        <main className={styles.main}>
          <Intro />
          <StartButtons {...{ onNewProject, lastProject, onExample, onImport }} onMap={openMap} />
          <MapCard onClick={openMap} />
          {/* Each user has farms of his own. */}
          <FarmTile key={getUserScope()} onShowOnMap={onShowOnMap} />

          <Section title="Ferramentas profissionais" note="CAD · campo · entrega">
            <CadEditorCard onClick={() => onSatelliteDraw({ tool: 'cad' })} />
            <div className={styles.pairs}>
              {homeMapFeatures.map(({ tool, ...feature }) => (
                <HomeFeatureCard key={feature.title} {...feature} onClick={() => onSatelliteDraw({ tool })} />
              ))}
            </div>
          </Section>

          {onOpenAcademy && <AcademyCard onOpen={onOpenAcademy} />}

          <Section title="Tudo que você precisa" note="do campo à entrega">
            {homeWorks.map(({ opens, ...card }) => (
              <ToolCard
                key={card.title}
                {...card}
                onClick={() => (opens === 'new project' ? onNewProject() : onSatelliteDraw(opens))}
              />
            ))}
          </Section>

          <Section title="Consulta Fundiária" note="camadas no mapa">
            <div className={styles.triples}>
              {homeRegistryLayers.map(({ layer, ...tile }) => (
                <QuickTile key={layer} {...tile} onClick={() => onSatelliteDraw({ layer })} />
              ))}
            </div>
            <EnvironmentalLayersButton onClick={() => onSatelliteDraw({ layer: 'ambiental' })} />
          </Section>

          <Showcase />
        </main>

        <Footer />
      </div>
    </MobileFrame>
  );
}

/** Some phone web views show the first screen blank until something on it changes. */
function useRepaint() {
  useEffect(() => {
    const { style } = document.documentElement;
    const restore = () => {
      style.opacity = '';
    };
    style.opacity = '0.999';
    const frame = requestAnimationFrame(restore);
    return () => {
      cancelAnimationFrame(frame);
      restore();
    };
  }, []);
}

function Header({
  onOpenAccount,
  isAuthenticated,
  onShowTour,
}: Pick<HomeScreenProps, 'onOpenAccount' | 'isAuthenticated' | 'onShowTour'>) {
  return (
    <header className={styles.header}>
      <div className={styles.brand}>
        <img src="/logo.png" alt="Velunor" width="38" height="38" />
        <div>
          <p className={styles.product}>Velunor</p>
          <p className={styles.maker}>Lumbrava</p>
        </div>
      </div>
      {onOpenAccount && (
        <button type="button" className={styles.headerButton} onClick={onOpenAccount}>
          <Pictogram name="person" size={11} strokeWidth={2} />
          {isAuthenticated ? 'Minha Conta' : 'Entrar'}
          <SpokenOnly>Abrir conta</SpokenOnly>
        </button>
      )}
      {onShowTour && (
        <button type="button" className={styles.headerButton} onClick={onShowTour}>
          <Pictogram name="sparkle" size={11} strokeWidth={2} />
          Tutorial
          <SpokenOnly>Ver tutorial do aplicativo</SpokenOnly>
        </button>
      )}
      <span className={styles.offline}>Documentos offline</span>
    </header>
  );
}

function Intro() {
  return (
    <div className={styles.intro}>
      <h1 ref={fitWords}>
        Seu assistente técnico
        <br />
        de georreferenciamento
      </h1>
      <p>Do levantamento de campo ao pacote técnico completo — planta, memorial e diagnóstico.</p>
      <ul className={styles.sources}>
        {homeSourceBadges.map(({ icon, label }) => (
          <li key={label}>
            <Icon name={icon} size={12} strokeWidth={2} />
            {label}
          </li>
        ))}
      </ul>
    </div>
  );
}

interface StartButtonsProps
  extends Pick<HomeScreenProps, 'onNewProject' | 'lastProject' | 'onExample' | 'onImport'> {
  onMap: () => void;
}

/** The ways to begin a project, or to go on with the last one. */
function StartButtons({ onNewProject, lastProject, onExample, onImport, onMap }: StartButtonsProps) {
  return (
    <div className={styles.start}>
      <Button
        variant="primary"
        block
        icon={<Icon name="plus" size={20} strokeWidth={2.4} />}
        onClick={onNewProject}
      >
        Novo Projeto
      </Button>
      {lastProject && (
        <Button block icon={<Icon name="map-polygon" size={18} />} onClick={lastProject.onContinue}>
          <span className={styles.last}>Continuar: {lastProject.name}</span>
        </Button>
      )}
      {onExample && (
        <Button variant="quiet" block icon={<Pictogram name="eye" size={18} />} onClick={onExample}>
          Ver um exemplo pronto
        </Button>
      )}
      <Button icon={<Icon name="file-import" size={18} />} onClick={onImport}>
        Importar
        <SpokenOnly>arquivo</SpokenOnly>
      </Button>
      <Button icon={<Icon name="satellite" size={18} />} onClick={onMap}>
        Satélite
        <SpokenOnly>Desenhar no satélite</SpokenOnly>
      </Button>
    </div>
  );
}

function Section({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  const titleId = useId();
  return (
    <section className={styles.section} aria-labelledby={titleId}>
      <div className={styles.sectionHead}>
        <h2 id={titleId}>{title}</h2>
        {note && <span className={styles.note}>{note}</span>}
      </div>
      {children}
    </section>
  );
}

/** The lowest part of the screen, loaded after the rest: it is out of sight at first. */
function Showcase() {
  const [Shown, setShown] = useState<ComponentType>();
  useEffect(() => {
    import('./HomeShowcase').then(
      ({ HomeShowcase }) => setShown(() => HomeShowcase),
      () => {},
    );
  }, []);
  return Shown && <Shown />;
}

function Footer() {
  return (
    <footer className={styles.footer}>
      <img src="/logo.png" alt="" width="26" height="26" />
      <p>Velunor Engenharia · v{appVersion}</p>
      <p>
        <a href={privacyPolicyUrl} target="_blank" rel="noopener noreferrer">
          Privacidade
        </a>
        {' · '}
        <a href={accountDeletionPolicyUrl} target="_blank" rel="noopener noreferrer">
          Exclusão de conta
        </a>
      </p>
    </footer>
  );
}
