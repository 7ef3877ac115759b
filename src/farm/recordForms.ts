import { isRecord } from '../core/checks';

/** Whether something stored is of the form that its readers take it for. */
export type Form<Data = unknown> = (value: unknown) => value is Data;

export const isText: Form<string> = (value) => typeof value === 'string';

export function orNull<Data>(isOne: Form<Data>): Form<Data | null> {
  return (value): value is Data | null => value === null || isOne(value);
}

export function orMissing<Data>(isOne: Form<Data>): Form<Data | undefined> {
  return (value): value is Data | undefined => value === undefined || isOne(value);
}

export function listOf<Data>(isOne: Form<Data>): Form<Data[]> {
  return (value): value is Data[] => Array.isArray(value) && value.every(isOne);
}

export function recordOf<Data>(fields: { [Name in keyof Data]-?: Form<Data[Name]> }): Form<Data> {
  const forms = Object.entries(fields) as [string, Form][];
  return (value): value is Data => isRecord(value) && forms.every(([name, isOne]) => isOne(value[name]));
}

/** The record with what fits; a field of another form counts as missing. */
export function keepFitting<Data extends object>(
  stored: unknown,
  fields: { [Name in keyof Data]-?: Form<Data[Name]> },
): Partial<Data> {
  if (!isRecord(stored)) return {};
  const isKept = ([name, value]: [string, unknown]) => fields[name as keyof Data]?.(value) ?? true;
  return Object.fromEntries(Object.entries(stored).filter(isKept)) as Partial<Data>;
}
