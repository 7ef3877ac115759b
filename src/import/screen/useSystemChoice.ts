import { useState } from 'react';
import type { CoordinateSystemChoice } from '../../ui/CoordinateSystemFields';
import type { ImportResult } from '../results';
import {
  findSystemQuestion,
  keepLastSystem,
  loadLastSystem,
  readSystemAnswer,
  suggestSystem,
} from './systemQuestion';

/** What the user is asked about a survey's coordinate system, and what is chosen so far. */
export function useSystemChoice(result: ImportResult, choiceBefore?: CoordinateSystemChoice) {
  const [last] = useState(loadLastSystem);
  const [chosen, choose] = useState(choiceBefore);
  const question = findSystemQuestion(result);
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
      if (question === 'zone' || question === 'system') keepLastSystem(choice);
    },
  };
}

export type SystemChoice = ReturnType<typeof useSystemChoice>;
