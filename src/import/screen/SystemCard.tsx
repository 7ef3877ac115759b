/*
 * Works out what is still open about a survey's coordinate system and renders the card that asks
 * for it. The hook derives the question from the import result and holds the state: the stored
 * last system and the user's choice. Its return value goes whole into the card, whose fields hand
 * each new choice back through `choose`, so that the next render shows it. The card doesn't call
 * `keep`; that is left to whoever owns the hook.
 */
import { useState } from 'react';
import { findUnreadDatum } from '../../core/systems/namedSystem';
import { isShiftedDatum } from '../../core/systems/systemText';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import {
  type CoordinateSystemChoice,
  CoordinateSystemFields,
  DatumField,
} from '../../ui/fields/CoordinateSystemFields';
import { ZoneCard } from '../../ui/fields/ZoneCard';
import type { ImportResult } from '../results';
import { describeShiftedDegrees, describeUnreadDatum } from '../surveyNotices';
import {
  findSystemQuestion,
  keepLastSystem,
  loadLastSystem,
  ownSystemText,
  readSystemAnswer,
  suggestNamedSystem,
  suggestSystem,
} from './systemQuestion';

interface SystemCardProps {
  result: ImportResult;
  systemChoice: SystemChoice;
}

/** Asks for what the file doesn't say of its coordinate system. */
export function SystemCard({ result, systemChoice }: SystemCardProps) {
  const { question, choice, choose, last, system } = systemChoice;
  if (question === 'system') {
    // Looks at the file's own text, not at the title block's hint. If a datum turns up here, the
    // shortcut to the last system is withheld; otherwise it stays until the choice amounts to a
    // whole system.
    const unreadDatum = findUnreadDatum(ownSystemText(result));
    return (
      <Card title="Informe o sistema das coordenadas UTM">
        <p>
          {unreadDatum
            ? `${describeUnreadDatum(unreadDatum)} Se já estiverem num destes sistemas, escolha-o para continuar.`
            : `${describeNamedSystem(result)} Confirme esses dados antes de continuar.`}
        </p>
        <CoordinateSystemFields choice={choice} onChange={choose} />
        {last && !unreadDatum && !system && (
          <Button block onClick={() => choose(last)}>
            Como no último: {last.datum}, fuso {last.zone}
            {last.hemisphere}
          </Button>
        )}
      </Card>
    );
  }
  if (question === 'zone') return <ZoneCard choice={choice} onChange={choose} />;
  if (question === 'datum') {
    // The file's name or a title block may tell one that degrees are not read in.
    const { datum } = suggestNamedSystem(result);
    const isShifted = isShiftedDatum(datum);
    return (
      <Card title={isShifted ? `Graus em ${datum}?` : 'Datum não informado no arquivo'}>
        {isShifted && <p>{describeShiftedDegrees(datum)}</p>}
        <p>Cartórios e o INCRA pedem SIRGAS 2000; celulares e o Google Earth dão WGS 84.</p>
        <DatumField choice={choice} onChange={choose} />
      </Card>
    );
  }
  return null;
}

function describeNamedSystem(result: ImportResult): string {
  const { datum, zone, hemisphere } = suggestNamedSystem(result);
  // Empty parts drop out: SAD 69 with zone 23 and S gives "SAD 69, fuso 23S", a datum alone just
  // its name.
  const named = [datum, zone && `fuso ${zone}${hemisphere}`].filter(Boolean).join(', ');
  return named ? `O desenho indica ${named}.` : 'O arquivo não informa datum, fuso e hemisfério.';
}

/** What the user is asked about a survey's coordinate system, and what is chosen so far. */
export function useSystemChoice(result: ImportResult, choiceBefore?: CoordinateSystemChoice) {
  // Read once, on the first render: a later `keep` doesn't change the shortcut on screen.
  const [last] = useState(loadLastSystem);
  const [chosen, choose] = useState(choiceBefore);
  const question = findSystemQuestion(result);
  // Once the user has chosen, the suggestion no longer counts, even if the fields were emptied
  // again.
  const choice = chosen ?? suggestSystem(result, question, last);
  return {
    question,
    choice,
    choose,
    /** Of the survey before. */
    last,
    ...readSystemAnswer(question, choice),
    /** Remembers an answer that may serve the next survey, too. */
    keep() {
      // For 'datum' the zone came from the file's degrees, so nothing is stored. `keepLastSystem`
      // itself turns down guesses and incomplete choices.
      if (question === 'zone' || question === 'system') keepLastSystem(choice);
    },
  };
}

export type SystemChoice = ReturnType<typeof useSystemChoice>;
