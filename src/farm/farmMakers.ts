import { componentDocument } from '../print/pdf/pdfMakers';

/** The documents on a farm that the print shop makes. */
export const farmMakers = {
  farmDossier: componentDocument(
    async () => (await import('./dossier/pages/farmDossierPdf')).buildFarmDossierDocument,
  ),
};
