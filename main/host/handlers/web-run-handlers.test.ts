import { expect, test } from 'vitest';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebRunStartRequest } from '../../../shared/contracts/web-runs/web-run-state.ts';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { createOperationQueue } from '../../core/activity/operation-queue.ts';
import type { LocalApprovalIpcHandler } from '../../web-runs/approvals/local-approval-ipc-handler.ts';
import type { WebCredentialIpcHandler } from '../../web-runs/credentials/web-credential-ipc-handler.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import { createWebRunHandlers } from './web-run-handlers.ts';

test.each([
  [new LocalWebBoundaryError('DNS_UNAVAILABLE'), false, 'DNS_UNAVAILABLE'],
  [new LocalWebBoundaryError('DIALOG_UNSUPPORTED'), false, 'START_FAILED'],
  [new Error('ENOSPC'), false, 'START_FAILED'],
  [new Error('never asked'), true, 'ACCESS_REVOKED'],
])('a web run that cannot start answers with a code (%s)', async (failure, isQuitting, errorCode) => {
  const activity = new HostActivity();
  activity.isQuitting = isQuitting;
  const handlers = createWebRunHandlers({
    activity,
    enqueue: createOperationQueue(),
    webRunService: { start: () => Promise.reject(failure) } as Partial<WebRunService> as WebRunService,
    webCredentialService: {} as WebCredentialIpcHandler,
    localApprovalService: {} as LocalApprovalIpcHandler,
  });
  const page = { isDestroyed: () => false, send: () => {}, setBackgroundThrottling: () => {} };
  expect(await handlers['web-run:start']({} as WebRunStartRequest, page)).toEqual({ ok: false, errorCode });
});
