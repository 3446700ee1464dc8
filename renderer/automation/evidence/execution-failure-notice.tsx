/*
 * Explains in an alert why an attempt failed, and renders nothing when the classification finds no
 * failure. An iOS session failure code comes first and has its own message. Otherwise the reason
 * read from the attempt is shown, and only without one the category with a line of help.
 */
import { Alert, Text } from '@mantine/core';
import type { FailureClassification } from '../../../shared/contracts/mobile-runs/failure-analysis.ts';
import { IosSessionFailureMessage } from '../../core/controls/states/ios-session-failure-message.tsx';
import { attemptReason } from '../../core/data/mobile-runs/attempt-reason.ts';
import { classifyExecutionFailure } from '../../core/data/mobile-runs/classify-execution-failure.ts';
import type { MobileAttempt } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './execution-failure.css';

/**
 * `satisfies` rejects a key that is no classification, while `as const` keeps the exact message
 * keys as types.
 */
const helpKeys = {
  EXPECTATION_MISMATCH: 'executionFailure.assertHelp',
  TARGET_NOT_FOUND: 'executionFailure.targetHelp',
  TARGET_AMBIGUOUS: 'executionFailure.targetHelp',
} as const satisfies Partial<Record<FailureClassification, string>>;

/** Says what kind of failure ended an attempt, as far as its recorded codes tell. */
export function ExecutionFailureNotice({ attempt }: { attempt: MobileAttempt }) {
  const { t } = useTranslation();
  const failure = classifyExecutionFailure(attempt);
  if (!failure) return null;
  const { category, iosSessionFailureCode, sessionCleanupUnconfirmed } = failure;
  const reason = attemptReason(attempt);
  // Most of the choice is made here: TARGET_AMBIGUOUS gives 'executionFailure.targetHelp', while a
  // category without an entry gives undefined and ends up with 'executionFailure.otherHelp' below.
  const help = category in helpKeys ? helpKeys[category as keyof typeof helpKeys] : undefined;
  return (
    <Alert color="yellow" title={t('executionFailure.title')} className="vostrel-execution-failure__root">
      {iosSessionFailureCode ? (
        <IosSessionFailureMessage
          code={iosSessionFailureCode}
          cleanupUnconfirmed={sessionCleanupUnconfirmed}
        />
      ) : (
        <>
          <Text fw={600} className="vostrel-execution-failure__category">
            {t(reason ?? `executionFailure.${category}`)}
          </Text>
          {!reason && (
            <Text size="sm" className="vostrel-execution-failure__help">
              {t(help ?? 'executionFailure.otherHelp')}
            </Text>
          )}
        </>
      )}
      <Text size="xs" c="dimmed" className="vostrel-execution-failure__notice">
        {t('executionFailure.notice')}
      </Text>
    </Alert>
  );
}
