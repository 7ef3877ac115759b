/*
 * Registers makeRequestedPdf as makeBytes, the work this worker does.
 */
import { serveWorks } from '../platform/workAside';
import { makeRequestedPdf } from './makeRequestedPdf';

serveWorks({ makeBytes: makeRequestedPdf });
