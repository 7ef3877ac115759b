import { removeAccents } from '../core/texts';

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
