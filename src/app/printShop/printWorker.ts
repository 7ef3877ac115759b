import { serveWorks } from '../../platform/serveWorks';
import { makeRequestedPdf } from './makeRequestedPdf';

serveWorks({ makeBytes: makeRequestedPdf });
