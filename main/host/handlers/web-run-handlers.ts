import { boundedText } from '../../../shared/contracts/primitives.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunStartError, WebRunStartReply } from '../../../shared/contracts/web-runs/web-run-state.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { EnqueueOperation } from '../../core/activity/operation-queue.ts';
import type { LocalApprovalIpcHandler } from '../../web-runs/approvals/local-approval-ipc-handler.ts';
import type { WebCredentialIpcHandler } from '../../web-runs/credentials/web-credential-ipc-handler.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import type { Handlers } from './handler.ts';

type WebRunHandlersOptions = {
  activity: HostActivity;
  enqueue: EnqueueOperation;
  webRunService: WebRunService;
  webCredentialService: WebCredentialIpcHandler;
  localApprovalService: LocalApprovalIpcHandler;
};

const SelectedProject = boundedText(200).nullable().default(null);

/** A run that cannot start is a reply with its code, never a failure. */
async function replyToStart(start: () => Promise<WebRunStartReply>): Promise<WebRunStartReply> {
  try {
    return WebRunStartReply.parse(await start());
  } catch (error) {
    const code = error instanceof LocalWebBoundaryError ? error.code : undefined;
    return { ok: false, errorCode: WebRunStartError.safeParse(code).data ?? 'START_FAILED' };
  }
}

export function createWebRunHandlers({
  activity,
  enqueue,
  webRunService,
  webCredentialService,
  localApprovalService,
}: WebRunHandlersOptions): Handlers<'web-run' | 'web-credential' | 'web-local-approvals'> {
  /** Reads or changes what is stored for web runs; every refusal is a reply with a message. */
  function enqueueStored<Family extends string, Result>(family: Family, operation: () => Promise<Result>) {
    return enqueue(async () => {
      if (activity.isBusy) return { ok: false, messageKey: `${family}.sessionChanged` } as const;
      try {
        return await operation();
      } catch {
        return { ok: false, messageKey: `${family}.storageUnavailable` } as const;
      }
    });
  }

  return {
    'web-credential:register': (request) =>
      enqueueStored('webCredentials', () => webCredentialService.register(request)),
    'web-credential:list': (request) =>
      enqueueStored('webCredentials', () => webCredentialService.list(request)),
    'web-credential:delete': (request) =>
      enqueueStored('webCredentials', () => webCredentialService.remove(request)),

    'web-local-approvals:list': (request) =>
      enqueueStored('webLocalApproval', () => localApprovalService.list(request)),
    'web-local-approvals:revoke': (request) =>
      enqueueStored('webLocalApproval', () => localApprovalService.revoke(request)),

    'web-run:start': (request) =>
      replyToStart(async () => {
        if (activity.isBusy) throw new LocalWebBoundaryError('ACCESS_REVOKED');
        return webRunService.start(request);
      }),
    'web-run:stop': () => webRunService.stop(),
    'web-run:state': () => webRunService.state(),
    'web-run:recover': () => webRunService.recover(),
    'web-run:project': (projectId) => webRunService.selectProject(SelectedProject.parse(projectId)),
  };
}
