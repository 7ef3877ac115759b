import { serveWorks } from '../../platform/work/serveWorks';
import { makeRequestedPdf } from './makeRequestedPdf';

serveWorks({ makeBytes: makeRequestedPdf });
