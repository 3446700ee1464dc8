import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import {
  type LocalApprovalRequest,
  MAX_LOCAL_ADDRESSES,
} from '../../../shared/contracts/web-runs/web-local-approvals.ts';
import type { WebRunSnapshot } from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { ConfirmLocalAddresses } from '../../core/consent/consent-questions.ts';
import { classifyAddress } from '../network/address-class.ts';
import { DestinationGuard, lookUpAddresses, resolveHost } from '../network/destination-guard.ts';
import type { LocalApproval } from '../network/local-approval.ts';
import { distinctAddresses, LocalApprovalScope, type LocalApprovalStore } from './local-approval-store.ts';

type ApprovalQuestion = {
  snapshot: WebRunSnapshot;
  scope: LocalApprovalScope;
  signal: AbortSignal;
  store: LocalApprovalStore;
  confirm: ConfirmLocalAddresses;
};

const invalid = (cause?: unknown) => new LocalWebBoundaryError('LOCAL_APPROVAL_INVALID', { cause });

/** Finds out which local addresses a run would reach, and asks the user about those that he has not allowed yet. */
export async function resolveLocalApprovals(
  { snapshot: { environment, environmentHash }, scope, signal, store, confirm }: ApprovalQuestion,
  resolve = resolveHost,
): Promise<LocalApproval[]> {
  const isValid = LocalApprovalScope.safeParse(scope).success;
  if (!isValid || scope.environmentId !== environment.id || scope.environmentHash !== environmentHash) {
    throw invalid();
  }
  const epoch = store.captureEpoch();
  const assertCurrent = () => {
    signal.throwIfAborted();
    store.assertEpoch(epoch);
  };
  const guard = new DestinationGuard({ environment, localApprovals: [] }, resolve);

  const approvals: LocalApproval[] = [];
  const requests: LocalApprovalRequest[] = [];
  for (const origin of environment.allowedOrigins) {
    signal.throwIfAborted();
    const answers = await lookUpAddresses(guard.destination(origin).hostname, resolve).catch((error) => {
      if (origin === environment.baseUrl || !isUnknownHost(error)) throw error;
      // The site can be tested without it. Should it be found later, the run's guard checks it and keeps it from local
      // addresses that nobody has allowed.
      return [];
    });
    const local = answers.map(({ address }) => address).filter((one) => classifyAddress(one) === 'LOCAL');
    const addresses = distinctAddresses(local).sort().slice(0, MAX_LOCAL_ADDRESSES);
    const approval = addresses.length > 0 ? { origin, addresses } : store.approved(scope, origin);
    if (!approval) continue;
    approvals.push(approval);
    const reason = store.reason(scope, approval);
    if (reason) requests.push({ ...approval, reason });
  }
  assertCurrent();

  if (requests.length > 0) {
    const isAllowed = await confirm(requests, signal, environment).catch((error) => {
      throw invalid(error);
    });
    assertCurrent();
    if (!isAllowed) throw invalid();
    store.remember(scope, approvals, epoch);
  }
  return approvals.map((approval) => store.approved(scope, approval.origin) ?? approval);
}

const isUnknownHost = (error: unknown) =>
  error instanceof LocalWebBoundaryError && error.code === 'DNS_UNAVAILABLE';
