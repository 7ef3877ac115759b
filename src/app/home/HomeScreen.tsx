/*
 * Lays out the home screen and turns each tap into one of the callbacks it was given; it does no
 * navigation itself. The map controls all go through onSatelliteDraw, and their MapShortcut says
 * which layer or tool the map begins with. Cards and tiles come from the lists in homeContent, so
 * a new entry there needs no change here. The showcase at the bottom is loaded after the first
 * render.
 */
import { type ComponentType, type ReactNode, useEffect, useId, useState } from 'react';
import { accountDeletionPolicyUrl, privacyPolicyUrl } from '../../account/legalPages';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { appVersion } from '../../platform/settings';
import { MobileFrame } from '../../ui/MobileFrame';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { FarmTile } from './FarmTile';
import { HomeIntro } from './HomeIntro';
import styles from './HomeScreen.module.css';
import { homeMapFeatures, homeRegistryLayers, homeWorks } from './homeContent';
import {
  AcademyCard,
  CadEditorCard,
  EnvironmentalLayersButton,
  HomeFeatureCard,
  MapCard,
  QuickTile,
  ToolCard,
} from './homeTiles';
import tiles from './homeTiles.module.css';
import type { MapShortcut } from './mapShortcut';
import { Pictogram } from './Pictogram';
import { StartButtons, type StartButtonsProps } from './StartButtons';

/**
 * The start buttons' onMap is left out because this screen supplies it, with the same action as
 * the map card.
 */
interface HomeScreenProps extends Omit<StartButtonsProps, 'onMap'> {
  /**
   * An empty shortcut opens the map without a chosen layer or tool.
   */
  onSatelliteDraw: (shortcut: MapShortcut) => void;
  /** Opens the map on these features, or on its usual view when there are none. */
  onShowOnMap: (features: PublicFeature[]) => void;
  /**
   * Without this callback the header has no tutorial button.
   */
  onShowTour?: () => void;
  /**
   * Without this callback the academy's card is left out.
   */
  onOpenAcademy?: () => void;
  /** Given only when accounts are available. */
  onOpenAccount?: () => void;
  /**
   * Changes only the account button's visible label, not what a tap does.
   */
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
  // The wrapper also keeps the click event from being passed on as the shortcut.
  const openMap = () => onSatelliteDraw({});
  // In the lists, tool, layer and opens are split from the rest, which goes to the card as props.
  // An entry of homeWorks opens either the text "new project", which calls onNewProject, or a
  // shortcut for the map.
  return (
    <MobileFrame>
      <div className={styles.screen}>
        <Header {...{ onOpenAccount, isAuthenticated, onShowTour }} />
        <main className={styles.main}>
          <HomeIntro />
          <StartButtons {...{ onNewProject, lastProject, onExample, onImport }} onMap={openMap} />
          <MapCard onClick={openMap} />
          <FarmTile onShowOnMap={onShowOnMap} />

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
    // The opacity is set on the root element, so the change touches the whole page.
    const { style } = document.documentElement;
    const restore = () => {
      style.opacity = '';
    };
    // The difference from 1 can't be seen, yet it is a change that makes the browser paint again.
    style.opacity = '0.999';
    // Restoring waits for the next frame; done at once, the two changes would cancel out before
    // any style was computed.
    const frame = requestAnimationFrame(restore);
    return () => {
      // If the screen goes away before that frame, the cancelled callback can't restore the
      // opacity, so it is done here. After the frame, both calls do no harm.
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
  // Each button's spoken words stand beside its visible label, so the account button can be found
  // as "Abrir conta" whether it shows "Entrar" or "Minha Conta".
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

function Section({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  // The screen has several sections, and each needs an id of its own for aria-labelledby to name
  // it by its own heading.
  const titleId = useId();
  return (
    <section className={styles.section} aria-labelledby={titleId}>
      <div className={styles.sectionHead}>
        <h2 id={titleId}>{title}</h2>
        {note && <span className={tiles.note}>{note}</span>}
      </div>
      {children}
    </section>
  );
}

/** The lowest part of the screen, loaded after the rest: it is out of sight at first. */
function Showcase() {
  // Stays undefined until the module has arrived, and for good if loading fails.
  const [Shown, setShown] = useState<ComponentType>();
  useEffect(() => {
    // The component is wrapped in a function because React would call a bare one as a state
    // updater and store its result. The empty second handler lets a failed load, for instance
    // without a network, pass quietly: the rest of the screen works without the showcase.
    import('./HomeShowcase').then(
      ({ HomeShowcase }) => setShown(() => HomeShowcase),
      () => {},
    );
  }, []);
  return Shown && <Shown />;
}

/**
 * Both policies open in a new tab, so the program and what is open in it stay where they are.
 */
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
