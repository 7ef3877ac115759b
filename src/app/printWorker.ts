import { answerRequests } from '../platform/workerHost';
import { makeRequestedPdf } from './pdfTables';

answerRequests(makeRequestedPdf);
