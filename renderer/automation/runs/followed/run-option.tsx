import { Group, Text } from '@mantine/core';
import { useIntersection } from '@mantine/hooks';
import { readSnapshot } from '../../../core/data/mobile-runs/test-case-snapshot.ts';
import { useRunDetails } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { VerdictBadge } from './verdict-badge.tsx';

type Props = { projectId: string; runId: string; state: string };

/**
 * A run in the list, with the title of its test case. The list has only ids, so each run is read when it can be seen.
 */
export function RunOption({ projectId, runId, state }: Props) {
  const { language } = useTranslation();
  const { ref, entry } = useIntersection<HTMLDivElement>();
  const { data: run } = useRunDetails(projectId, runId, entry?.isIntersecting === true);
  const title = readSnapshot(run?.scenarioVersion.sourceTestCaseSnapshot)?.title;
  return (
    <div ref={ref} className="vostrel-desktop-exec__run-option">
      <Group gap="xs" wrap="nowrap">
        <Text size="sm" truncate>
          {title ?? '\u00a0'}
        </Text>
        {run && <VerdictBadge verdict={run.overallVerdict} />}
      </Group>
      <Text size="xs" c="dimmed">
        {[state, run?.createdAt && formatMoment(language, run.createdAt)].filter(Boolean).join(' · ')}
      </Text>
    </div>
  );
}
