import { Refusal } from './refusal.ts';

/** What the database would stumble over is refused before it gets there. */

const maxNesting = 200;

/** The database's own reader would run out of stack, and the next request would pay for it. */
export function refuseDeepNesting(json: string): void {
  if (isNestedTooDeep(json)) throw new Refusal(400, 'bad_json', 'Nested too deep');
}

function isNestedTooDeep(text: string) {
  let depth = 0;
  let isInText = false;
  for (let index = 0; index < text.length; index += 1) {
    const character = text[index];
    if (isInText) {
      if (character === '\\') index += 1;
      else if (character === '"') isInText = false;
    } else if (character === '"') isInText = true;
    else if (character === '{' || character === '[') {
      depth += 1;
      if (depth > maxNesting) return true;
    } else if (character === '}' || character === ']') depth -= 1;
  }
  return false;
}

/** The database takes neither NUL nor one half of a character, in names and in values. Answers the value. */
export function refuseUnstorable(name: string, value: unknown) {
  if ([name, value].some((text) => typeof text === 'string' && /[\0\p{Surrogate}]/u.test(text))) {
    throw new Refusal(400, 'validation_failed', 'Text holds characters that cannot be stored');
  }
  return value;
}
