import { documentMakers } from '../documents/makers';
import { farmMakers } from '../farm/makers';
import { photoMakers } from '../photos/makers';
import { joinMakers } from '../print/makers';
import { reportMakers } from '../reports/makers';
import { temporalMakers } from '../temporal/makers';

/** Makes any document of any room that prints. */
export const makeRequestedPdf = joinMakers([
  documentMakers,
  reportMakers,
  photoMakers,
  temporalMakers,
  farmMakers,
]);
