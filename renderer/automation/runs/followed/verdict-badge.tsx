import { Badge } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { outcomeKey } from '../../words/code-words.ts';

const colors: Record<string, string> = {
  PASSED: 'green',
  FAILED: 'red',
  ERROR: 'red',
  TIMED_OUT: 'red',
  BLOCKED: 'orange',
  CANCEL_REQUESTED: 'orange',
  PREPARING: 'blue',
  RUNNING: 'blue',
};

export const outcomeColor = (code: string | null | undefined) => colors[code ?? ''] ?? 'gray';

/** The state or the verdict of a run or a step; without one it has not been evaluated. */
export function VerdictBadge({ verdict }: { verdict: string | null | undefined }) {
  const { t } = useTranslation();
  return (
    <Badge variant="light" color={outcomeColor(verdict)}>
      {t(outcomeKey(verdict))}
    </Badge>
  );
}
