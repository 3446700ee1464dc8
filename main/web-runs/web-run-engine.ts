import type { WebRunState } from '../../shared/contracts/web-runs/web-run-state.ts';
import type {
  LocalApprovalService,
  WebCredentialService,
  WebRunService,
} from '../host/ports/web-run-ports.ts';

/*
 * Stands where this build has no engine for web tests. Nothing of it runs, so whoever stops it or looks at it is told the
 * truth; whoever wants work done is refused, with the code that pages know for it.
 */

function refuse(code: string) {
  return async (): Promise<never> => {
    throw new Error(code);
  };
}

const nothing = () => {};

const noWebRun: WebRunState = {
  status: 'IDLE',
  projectId: null,
  runId: null,
  errorCode: null,
  cleanupConfirmed: true,
};

const webRunService: WebRunService = {
  start: async () => ({ ok: false, errorCode: 'BROWSER_UNAVAILABLE' }),
  stop: async () => noWebRun,
  state: () => noWebRun,
  recover: async () => noWebRun,
  selectProject: nothing,
  hasPending: () => false,
  setConfirmation: nothing,
};

const webCredentialService: WebCredentialService = {
  register: refuse('STORAGE_UNAVAILABLE'),
  list: refuse('STORAGE_UNAVAILABLE'),
  remove: refuse('STORAGE_UNAVAILABLE'),
  clear: nothing,
};

const localApprovalService: LocalApprovalService = {
  list: refuse('STORAGE_UNAVAILABLE'),
  revoke: refuse('STORAGE_UNAVAILABLE'),
};

/** Runs web tests in a browser of their own. */
export function createWebRunEngine() {
  return {
    webRunService,
    webCredentialService,
    localApprovalService,
  };
}
