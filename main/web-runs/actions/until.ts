import { setTimeout as wait } from 'node:timers/promises';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { isTimeLimit } from '../../core/cancellation/cancellation.ts';

const pauseMs = 50;

/** What a page that is still at work may be found with. */
const passing: ReadonlySet<string> = new Set(['ASSERTION_MISMATCH', 'TARGET_AMBIGUOUS']);
/** How the driver says that a page gave way to another, or an element to a new one, while it looked. */
const replaced = /context was destroyed|not attached|Cannot find context|detached/;
/** How it says that it touches no element, as there are several. */
const several = /^\S+ (Error: )?strict mode violation: /;

/**
 * Looks until there is nothing to object to any more, as pages answer in their own time. When the time is over, the last
 * objection holds. It must only look: whatever it does would be done again.
 */
export async function until<Result>(look: () => Promise<Result>, signal: AbortSignal): Promise<Result> {
  for (;;) {
    let objection: unknown;
    try {
      return await look();
    } catch (error) {
      objection = isRefusedAsSeveral(error) ? new LocalWebBoundaryError('TARGET_AMBIGUOUS') : error;
      if (!isPassing(objection)) throw error;
    }
    await wait(pauseMs, undefined, { signal }).catch(() => {
      throw isTimeLimit(signal.reason) ? objection : signal.reason;
    });
  }
}

/** What is awaited has not come about. It passes for a time limit of the driver. */
export const late = () => new DOMException('Not yet', 'TimeoutError');

export const isRefusedAsSeveral = (error: unknown): boolean =>
  error instanceof Error && several.test(error.message);

function isPassing(error: unknown): boolean {
  if (error instanceof LocalWebBoundaryError) return passing.has(error.code);
  return error instanceof Error && (error.name === 'TimeoutError' || replaced.test(error.message));
}
