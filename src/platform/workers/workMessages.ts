import { isRecord } from '../../core/checks';

/** What a page and its worker send each other. */

export interface WorkRequest {
  name: string;
  facts: readonly unknown[];
  /** The last fact is an options record, and the worker adds a signal and these functions to it. */
  reports?: string[];
}

export type WorkReply =
  | { report: string; facts: unknown[] }
  /** Some of a long list as JSON, which the page reads twice as fast as copied records. */
  | { items: string }
  | { answer: unknown; list?: string }
  | { error: { name: string; message: string } };

export type Report = (...facts: unknown[]) => void;

/** Parts what can't be copied from the options that come last. */
export function takeLiveOptions(
  name: string,
  facts: readonly unknown[],
): { request: WorkRequest; signal?: AbortSignal; reports: Record<string, Report> } {
  const last = facts.at(-1);
  const entries = isRecord(last) ? Object.entries(last) : [];
  const isReport = (entry: [string, unknown]): entry is [string, Report] => typeof entry[1] === 'function';
  const reports = entries.filter(isReport);
  const signal = isRecord(last) && last.signal instanceof AbortSignal ? last.signal : undefined;
  if (!signal && reports.length === 0) return { request: { name, facts }, reports: {} };
  const names = reports.map(([report]) => report);
  const plain = Object.fromEntries(entries.filter(([key]) => key !== 'signal' && !names.includes(key)));
  return {
    request: { name, facts: [...facts.slice(0, -1), plain], reports: names },
    signal,
    reports: Object.fromEntries(reports),
  };
}

/** The worker's side of it: what it tells is sent to the page. */
export function addLiveOptions(
  { facts, reports }: WorkRequest,
  signal: AbortSignal,
  send: (reply: WorkReply) => void,
): readonly unknown[] {
  if (!reports) return facts;
  const told = reports.map((report) => [report, (...facts: unknown[]) => send({ report, facts })]);
  return [...facts.slice(0, -1), { ...(facts.at(-1) as object), signal, ...Object.fromEntries(told) }];
}
