import { answerRequests } from '../platform/workerHost';
import { makeRequestedPdf } from './makeRequestedPdf';

answerRequests(makeRequestedPdf);
