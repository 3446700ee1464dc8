import { Code } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { failureKey } from './failure-words.ts';

/** Runs and their reports name it differently. It means that the test has found something, not that it broke. */
export const isUnmetExpectation = (code: string | null) =>
  code !== null && failureKey(code) === 'webExecution.expectationUnmet';

/** Why a step didn't pass. */
export function StepError({ code }: { code: string | null }) {
  const { t } = useTranslation();
  if (!code) return null;
  const key = failureKey(code);
  return key ? t(key) : <Code>{code}</Code>;
}
