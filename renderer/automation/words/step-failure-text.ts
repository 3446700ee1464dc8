import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { IosSessionFailureCode } from '../../../shared/contracts/devices/ios-session-failure.ts';
import type { StepErrorCode } from '../../../shared/contracts/mobile-runs/step-event.ts';
import type { MobileRunEvent } from '../../core/data/mobile-runs/mobile-run-records.ts';
import type { Translate } from '../../core/language/use-translation.ts';

/** For the codes whose sentence needs nothing but the element that the step was for. The others say too little. */
const sentences: Record<Exclude<StepErrorCode, IosSessionFailureCode>, MessageKey | null> = {
  ELEMENT_NOT_FOUND: 'executionFailure.TARGET_NOT_FOUND',
  MULTIPLE_ELEMENTS_MATCHED: 'executionFailure.TARGET_AMBIGUOUS',
  COMMAND_TIMEOUT: 'executionFailure.TIMEOUT',
  EXECUTION_CANCELLED: 'executionFailure.CANCELLED',
  DEVICE_UNAUTHORIZED: 'executionFailure.DEVICE',
  DEVICE_DISCONNECTED: 'executionFailure.DEVICE',
  APP_CRASHED: 'executionFailure.APP_CRASH',
  ASSERTION_FAILED: null,
  PRECONDITION_FAILED: null,
  UNKNOWN_ERROR: null,
};

/**
 * Why a step did not pass, in the user's language. Computers report it in Korean, which is shown where its code says too
 * little.
 */
export function stepFailureText(event: MobileRunEvent, element: string | undefined, t: Translate) {
  const { action, verdict, errorCode, errorMessage } = event;
  if (errorMessage === 'desktopSecrets.missing' || errorMessage === 'desktopSecrets.unavailable') {
    return t(errorMessage);
  }
  const about = (key: MessageKey) => [t(key), element].filter(Boolean).join(': ');
  const unmet = unmetExpectation(event, about, t);
  if (errorCode === 'ASSERTION_FAILED' && unmet) return unmet;
  if (errorCode === 'PRECONDITION_FAILED') {
    return unmet ? `${t('executionFailure.PRECONDITION')}. ${unmet}` : t('executionFailure.step.unprepared');
  }
  if (!errorCode && verdict === 'BLOCKED') return t('executionFailure.step.notReached');
  if (errorCode === 'COMMAND_TIMEOUT' && action === 'waitFor') return about('executionFailure.step.late');
  const sentence = (sentences as Partial<Record<string, MessageKey | null>>)[errorCode ?? ''];
  return sentence ? about(sentence) : errorMessage;
}

/** What an assertion has found instead; undefined when the event doesn't tell. */
function unmetExpectation(
  { action, expected, actual }: MobileRunEvent,
  about: (key: MessageKey) => string,
  t: Translate,
): string | undefined {
  if (typeof expected !== 'string') return undefined;
  if (action === 'assertVisible') {
    return about(
      actual === 'visible: false' ? 'executionFailure.step.hidden' : 'executionFailure.TARGET_NOT_FOUND',
    );
  }
  return typeof actual === 'string'
    ? t('executionFailure.step.otherText', { expected, actual })
    : t('executionFailure.step.noText', { expected });
}
