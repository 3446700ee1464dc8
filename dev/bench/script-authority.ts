/*
 * Sets a RunAuthority between a script and the service, with heartbeats and events both going
 * through ask. The first grant is fetched at once, but the authority is built only by the first
 * assertCurrent, which brings the scope. Until then append and dispose do nothing.
 */
import { RunAuthority } from '../../main/web-runs/execution/run-authority.ts';
import type { AuthorityPurpose } from '../../main/web-runs/execution/web-execution.ts';
import type { WebExecutionScope } from '../../main/web-runs/execution/web-execution-scope.ts';
import type { WebRunEvent } from '../../shared/contracts/web-runs/web-run-event.ts';
import type { WebRunAck } from '../../shared/contracts/web-runs/web-run-protocol.ts';

type Service = {
  deadlineAt: string;
  /** Answers heartbeats and events of `run1`. */
  ask: (body: unknown) => Promise<WebRunAck>;
};

/** Lets a script run with the service's leave, as in the application. */
export async function grantScript({ deadlineAt, ask }: Service) {
  // Taken before the request goes out, so that it is never later than the moment the service
  // answered.
  const claimRequestStartedAt = performance.now();
  const initialGrant = await ask({});
  let authority: RunAuthority | undefined;
  return {
    append: async (event: WebRunEvent) => void (await authority?.append(event)),
    dispose: () => authority?.dispose(),
    assertCurrent: async (purpose: AuthorityPurpose, scope: WebExecutionScope) => {
      // Built once, with the scope of the first call. Later calls keep this authority and its
      // grant, and pass their own scope only to the check below.
      authority ??= new RunAuthority({
        runId: 'run1',
        scope,
        deadlineAt,
        initialGrant,
        claimRequestStartedAt,
        signal: new AbortController().signal,
        assertLocalCurrent: () => {},
        heartbeat: () => ask({}),
        appendEvents: (events) => ask({ events }),
      });
      await authority.assertCurrent(purpose, scope);
    },
  };
}
