/*
 * Stubs XMLHttpRequest so that its answers come from a function that returns a Response. The send
 * method runs the whole exchange: the status first, then a progress call for each piece, then the
 * Blob. Calling abort only raises the signal; onabort follows once the answer or a read rejects.
 */
import { vi } from 'vitest';

type Answer = (address: string, init: { signal: AbortSignal }) => Promise<Response>;

/** Has a function like `fetch` answer each `XMLHttpRequest`, piece by piece. */
export function answerRequests(answer: Answer): void {
  vi.stubGlobal(
    'XMLHttpRequest',
    class {
      readyState = 0;
      status = 0;
      response?: Blob;
      onreadystatechange?: () => void;
      onprogress?: () => void;
      onload?: () => void;
      onerror?: () => void;
      onabort?: () => void;
      onloadend?: () => void;
      private address = '';
      private readonly ending = new AbortController();

      open(_method: string, address: string): void {
        this.address = address;
      }

      abort(): void {
        this.ending.abort();
      }

      async send(): Promise<void> {
        try {
          const { status, headers, body } = await answer(this.address, { signal: this.ending.signal });
          this.status = status;
          this.readyState = 2;
          this.onreadystatechange?.();
          const pieces: BlobPart[] = [];
          const reader = body?.getReader();
          // A response without a body has no reader, so the loop ends at once and the Blob is
          // empty.
          for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
            pieces.push(piece.value);
            this.onprogress?.();
          }
          this.response = new Blob(pieces, { type: headers.get('content-type') ?? '' });
          this.onload?.();
        } catch {
          // A failed answer and a failed read both land here; the signal tells a cancelled request
          // from a broken one.
          if (this.ending.signal.aborted) this.onabort?.();
          else this.onerror?.();
        }
        this.onloadend?.();
      }
    },
  );
}
