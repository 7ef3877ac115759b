/*
 * Offers makeRequestedPdf to the page under the name makeBytes.
 */
import { serveWorks } from '../../platform/workers/serveWorks';
import { makeRequestedPdf } from './makeRequestedPdf';

serveWorks({ makeBytes: makeRequestedPdf });
