import { removeAccents } from '../../core/texts';

/** The form in which registry codes are compared. */
export function compactCode(text: string): string {
  return removeAccents(text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '');
}

/** The form in which names are compared. */
export function normalizeNameText(text: string): string {
  return removeAccents(text).toUpperCase().replace(/\s+/g, ' ').trim();
}

/** "12.345", "950.041.335.401-9" and "950041335401-9", as papers print them, are one number each. */
export function joinNumbers(text: string): string {
  return text.replace(/\b\d{3}(\.?\d{3}){3}-\d\b|\b\d{1,3}(\.\d{3})+\b/g, (number) =>
    number.replace(/\D/g, ''),
  );
}

/**
 * A CPF or a CNPJ, as papers write it or as digits alone, with the words before it. The certificates of former years have
 * as many digits, and a hyphen after the twelfth.
 */
const personNumber =
  /(?:\bc(?:pf|npj)\b(?:\W|\b(?:mf|cnpj|no?)\b)*)?(?<![\w./-])(?!\d{12}-)(?:\d{3}\.?\d{3}\.?\d{3}-?\d{2}|\d{2}\.?\d{3}\.?\d{3}\/?\d{4}-?\d{2})(?![./-]?\w)/gi;

/** What is left to search for beside the number of a person or a company, which no registry is asked for; may be empty. */
export function leaveOutPersonNumbers(text: string): string {
  const rest = text.replace(personNumber, ' ');
  if (rest === text) return text.trim();
  return /[\p{L}\d]/u.test(rest) ? rest.replace(/\s+/g, ' ').trim() : '';
}
