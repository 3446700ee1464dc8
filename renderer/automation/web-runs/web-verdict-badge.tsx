import { Badge } from '@mantine/core';
import type { WebVerdict } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const colors: Partial<Record<WebVerdict, string>> = { PASSED: 'green', FAILED: 'red' };

/** The verdict of a run or of one of its steps. */
export function WebVerdictBadge({ verdict }: { verdict: WebVerdict }) {
  const { t } = useTranslation();
  return (
    <Badge variant="light" color={colors[verdict] ?? 'gray'}>
      {t(`webExecution.verdict.${verdict}`)}
    </Badge>
  );
}
