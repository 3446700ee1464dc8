import { AsyncLocalStorage } from 'node:async_hooks';
import { randomUUID } from 'node:crypto';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryDiagnostic } from '../../../shared/contracts/discovery/discovery-diagnostic.ts';
import { pickDiagnosticEvent } from '../../../shared/contracts/discovery/pick-diagnostic-event.ts';
import { DiagnosticError } from './diagnostic-error.ts';

const maxEvents = 200;

/** Ties every call to the operation that makes it, also when several operations run at once. */
export const requestLogContext = new AsyncLocalStorage<{ log: RequestLog; operationId: string }>();

/** The last calls of one exploration. Holds no bodies, headers, queries or identifiers. */
export class RequestLog {
  #events: DiscoveryDiagnostic[] = [];
  #isClosed = false;

  snapshot(): DiscoveryDiagnostic[] {
    return structuredClone(this.#events);
  }

  /** Closes the log for good: what an abandoned run still does must not show up later. */
  clear(): void {
    this.#isClosed = true;
    this.#events = [];
  }

  record(event: Omit<DiscoveryDiagnostic, 'id' | 'recordedAt'>): void {
    if (this.#isClosed) return;
    this.#events.push({ ...event, id: randomUUID(), recordedAt: new Date().toISOString() });
    if (this.#events.length > maxEvents) this.#events.shift();
  }

  async run<Result>(
    operation: DiscoveryDiagnostic['operation'],
    work: () => Result | Promise<Result>,
  ): Promise<Result> {
    const operationId = randomUUID();
    const event = { requestId: operationId, operation, endpoint: operation, method: 'LOCAL' } as const;
    const duration = startTimer();
    this.record({ ...event, kind: 'REQUEST' });
    try {
      const result = await requestLogContext.run({ log: this, operationId }, work);
      this.record({ ...event, kind: 'RESPONSE', durationMs: duration() });
      return result;
    } catch (error) {
      const cause = causeOf(error);
      this.record({ ...event, kind: 'ERROR', durationMs: duration(), ...cause });
      const paths = error instanceof DiscoveryContractError ? error.paths : [];
      throw new DiagnosticError(cause.code, paths, pickDiagnosticEvent(this.#events));
    }
  }
}

export function startTimer(): () => number {
  const start = performance.now();
  return () => Math.round(performance.now() - start);
}

/** Why a step on this computer failed. One that lost the device was ended from outside, mostly by the user. */
export function causeOf(error: unknown) {
  const code = codeOf(error);
  return { code, reason: code === 'LEASE_LOST' ? 'CANCELLED' : 'LOCAL' } as const;
}

export function codeOf(error: unknown): DiscoveryContractError['code'] {
  return error instanceof DiscoveryContractError ? error.code : 'INTERNAL_ERROR';
}
