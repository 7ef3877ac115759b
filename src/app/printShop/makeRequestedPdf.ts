import { documentMakers } from '../../documents/documentMakers';
import { farmMakers } from '../../farm/farmMakers';
import { photoMakers } from '../../photos/photoMakers';
import { joinMakers } from '../../print/pdf/pdfMakers';
import { reportMakers } from '../../reports/reportMakers';
import { temporalMakers } from '../../temporal/temporalMakers';

/** Makes any document of any room that prints. */
export const makeRequestedPdf = joinMakers([
  documentMakers,
  reportMakers,
  photoMakers,
  temporalMakers,
  farmMakers,
]);
