import { nextTask } from '../../core/tasks';
import { getUserScope } from '../../platform/store/userScope';

export interface SyncResult {
  /** Only for a pass without errors and conflicts. */
  ok: boolean;
  status: 'synced' | 'partial' | 'disabled' | 'offline' | 'unauthenticated' | 'cancelled' | 'error';
  /** For the user. */
  message: string;
  uploaded: number;
  downloaded: number;
  deleted: number;
  conflicts: number;
  errors: number;
  /** From a project's id to that of the conflict copy that took its place. */
  projectIdReplacements: Record<string, string>;
  /** When a pass finished, in milliseconds since the epoch. */
  lastSyncAt?: number;
}

/** One user's sync, from its first pass to its last. */
export interface SyncRun {
  userId: string;
  /** The user changed: the run ends at its next step. */
  isCancelled: boolean;
  /** Something changed after the pass under way had looked at it. */
  needsAnotherPass: boolean;
}

/** One pass over a user's projects. */
export interface Pass {
  run: SyncRun;
  /** Since when the pass holds the thread. */
  busySince: number;
  result: SyncResult;
}

const longestWorkMs = 8;

/** What a pass answers that had nothing to do; a pass counts on from it. */
export function startResult(): SyncResult {
  return {
    ok: true,
    status: 'synced',
    message: 'Projetos sincronizados.',
    uploaded: 0,
    downloaded: 0,
    deleted: 0,
    conflicts: 0,
    errors: 0,
    projectIdReplacements: {},
  };
}

/** Whether the run still works for the user who is signed in. */
export function isCurrent({ userId, isCancelled }: SyncRun): boolean {
  return !isCancelled && getUserScope() === userId;
}

/** Before each item: lets the screen answer a finger now and then, and tells whether the pass is still wanted. */
export async function goesOn(pass: Pass): Promise<boolean> {
  if (performance.now() - pass.busySince > longestWorkMs) {
    await nextTask();
    pass.busySince = performance.now();
  }
  return isCurrent(pass.run);
}

export const conflictMessage = 'Projetos preservados; existe uma cópia de conflito para revisão.';

export function makeSyncFailure(status: SyncResult['status'], message: string): SyncResult {
  return { ...startResult(), ok: false, status, message, errors: 1 };
}

export const cancelled = () => makeSyncFailure('cancelled', 'Sincronização cancelada.');
