import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { endOfAttempt } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { findFirstFailure } from './find-first-failure.ts';
import type { MobileAttempt } from './mobile-run-records.ts';

/** By what a computer reports; the first that fits counts. */
const reasons: readonly (readonly [RegExp, MessageKey])[] = [
  [/APP_NOT_INSTALLED/, 'executionFailure.reason.appMissing'],
  [/APP_DATA_NOT_CLEARABLE/, 'desktopRun.iphoneKeepsData'],
  [/APP_BUILD_MISMATCH/, 'executionFailure.reason.otherBuild'],
  [/APP_BUILD_UNAVAILABLE/, 'executionFailure.reason.unreadableBuild'],
  [/INVALID_MOBILE_SCENARIO/, 'executionFailure.reason.unsuitable'],
  [/EXECUTION_INTERRUPTED/, 'executionFailure.reason.interrupted'],
  [/SERVICE_UNREACHABLE/, 'executionFailure.reason.unreachable'],
  [/EXECUTION_CANCELLED|cancelled before session|was aborted/, 'executionFailure.reason.stopped'],
  [/^세션 시작 실패/, 'executionFailure.reason.sessionRefused'],
  [/^세션 정리 실패/, 'executionFailure.reason.notLeft'],
];

/** Why an attempt could not be carried out, although none of its steps has failed. */
export function attemptReason({ events, errorMessage, status }: MobileAttempt): MessageKey | undefined {
  const failure = findFirstFailure(events);
  if (failure && failure.action !== endOfAttempt) return undefined;
  const report = errorMessage ?? failure?.errorMessage ?? '';
  const reason = reasons.find(([pattern]) => pattern.test(report))?.[1];
  // The service notes a cancellation before the computer has told what came of it.
  const isUnbegun = status === 'CANCELLED' && events.every(({ action }) => action === endOfAttempt);
  return reason ?? (isUnbegun ? 'executionFailure.reason.stopped' : undefined);
}
