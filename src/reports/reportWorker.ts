/*
 * Answers the requests sent to this worker by running `renderReport`.
 */
import { answerRequests } from '../platform/workerHost';
import { renderReport } from './renderReport';

answerRequests(renderReport);
