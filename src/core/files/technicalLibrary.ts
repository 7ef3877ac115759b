import { type TechnicalTemplate, technicalTemplates } from './technicalTemplates';

/**
 * The catalogue of templates for documents. Only SIGEF's spreadsheet is delivered with the program, which fills it; the
 * others are listed with what they are meant for.
 */
export interface TechnicalLibraryEntry extends TechnicalTemplate {
  type: 'ods' | 'doc' | 'rtf' | 'docx' | 'txt';
  legacySourcePath: string;
  /** Whether the library offers the file to the user; the program itself may use it all the same. */
  available: boolean;
}

const libraryBasePath = 'document-models/technical-library';

export const technicalLibraryCatalog: readonly TechnicalLibraryEntry[] = technicalTemplates.map(
  (template) => ({
    ...template,
    type: readFileType(template.relPath),
    legacySourcePath: template.relPath,
    available: false,
  }),
);

function readFileType(path: string): TechnicalLibraryEntry['type'] {
  return path.slice(path.lastIndexOf('.') + 1).toLowerCase() as TechnicalLibraryEntry['type'];
}

export function findTechnicalLibraryEntry(id: string): TechnicalLibraryEntry | undefined {
  return technicalLibraryCatalog.find((entry) => entry.id === id);
}

/** Address of the template's file from the application's root. */
export function buildTechnicalLibraryUrl(entry: TechnicalLibraryEntry): string {
  return `/${libraryBasePath}/${entry.relPath.split('/').map(encodeURIComponent).join('/')}`;
}
