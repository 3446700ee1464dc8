import { isFinalStatus } from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { isSameAccount } from '../../core/session/local-identity.ts';
import type { DiscoveryOwnerRecord, OpenRunRecord } from '../journals/owner-record.ts';
import { ensure, isSameRecord } from '../run/ensure.ts';
import { fenceOfRun, isSameFence } from '../run/run-position.ts';
import type { DiscoveryUserAccess } from '../service/discovery-user-access.ts';

const lastEvents = 20;

/** Finds the run that was reserved under the record's start key, whose answer never came. */
export async function lookupRunByStartKey(
  userAccess: DiscoveryUserAccess,
  { owner, selection, startKey }: DiscoveryOwnerRecord,
  signal: AbortSignal,
): Promise<string | null> {
  const start = userAccess.createDiscoveryUserStart(selection.projectId, signal);
  try {
    ensure(isSameAccount(start.identity, owner), 'FORBIDDEN');
    const found = await start.lookup({ idempotencyKey: startKey }, signal);
    joinSignals(signal, start.signal).throwIfAborted();
    if (!found.found) return null;
    ensure(isSameRecord(found.selection, selection), 'VERSION_CONFLICT');
    return found.run.runId;
  } finally {
    start.dispose();
  }
}

/** How a run has ended; null unless the service knows that it has ended and left the device. */
export async function verifyRunCleanup(
  userAccess: DiscoveryUserAccess,
  { owner, selection, runId }: OpenRunRecord,
  signal: AbortSignal,
): Promise<Pick<DiscoveryState, 'outcome' | 'errorCode'> | null> {
  const scope = { projectId: selection.projectId, runId };
  const control = userAccess.createDiscoveryUserControl(scope, signal);
  try {
    ensure(isSameAccount(control.identity, owner), 'FORBIDDEN');
    const run = await control.readRun(scope, signal);
    const isSelected =
      run.packageSnapshot === selection.packageSnapshot && run.platform === selection.platform;
    ensure(isSelected, 'VERSION_CONFLICT');
    const { status, lastEventSequence, errorCode } = run;
    if (!isFinalStatus(status)) return null;
    const afterSequence = Math.max(0, lastEventSequence - lastEvents);
    const page = await control.readEvents(scope, { afterSequence, limit: lastEvents }, signal);
    const isReleased =
      page.lastEventSequence === lastEventSequence &&
      !page.hasMore &&
      page.events.some(({ eventType }) => eventType === 'DEVICE_CLEANUP_CONFIRMED');
    if (!isReleased) return null;
    const later = await control.readRun(scope, signal);
    const isUnmoved =
      isSameFence(fenceOfRun(later), fenceOfRun(run)) &&
      later.status === status &&
      later.lastEventSequence === lastEventSequence;
    ensure(isUnmoved, 'VERSION_CONFLICT');
    joinSignals(signal, control.signal).throwIfAborted();
    return { outcome: status, errorCode };
  } finally {
    control.dispose();
  }
}
