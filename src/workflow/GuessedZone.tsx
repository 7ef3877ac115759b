import { useState } from 'react';
import { readCoordinateSystem } from '../core/coordinateSystem';
import type { SurveyInfo } from '../core/records';
import { type CoordinateSystemChoice, chosenCoordinateSystem } from '../ui/CoordinateSystemFields';
import { ZoneCard } from '../ui/ZoneCard';

/** The guess as a choice to confirm or change; none where the zone is known. */
function proposeSystem({ coordinateSystem, isZoneGuessed }: SurveyInfo): CoordinateSystemChoice | undefined {
  if (!isZoneGuessed) return undefined;
  const { datum, zone, hemisphere } = readCoordinateSystem(coordinateSystem);
  const number = String(Number.parseInt(zone, 10));
  return { datum: datum || 'SIRGAS 2000', zone: number, hemisphere, isGuess: true };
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
