import { Code } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Runs and their reports name it differently. It means that the test has found something, not that it broke. */
export const isUnmetExpectation = (code: string | null) =>
  code === 'ASSERTION_MISMATCH' || code === 'ASSERTION_FAILED';

/** Why a step didn't pass. */
export function StepError({ code }: { code: string | null }) {
  const { t } = useTranslation();
  if (!code) return null;
  return isUnmetExpectation(code) ? t('webExecution.expectationUnmet') : <Code>{code}</Code>;
}
