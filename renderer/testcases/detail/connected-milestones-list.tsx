/*
 * Lists the milestones that a test case belongs to, each as a button that opens the milestone's
 * page through onNavigate and shows its status in a coloured badge.
 */
import { Badge, Text, Title } from '@mantine/core';
import { MILESTONE_STATUS_KEYS, useTestCaseMilestones } from '../../core/data/milestones/milestones.ts';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/**
 * Statuses that aren't listed here turn orange. The Partial makes the type admit a missing colour,
 * which is why the lookup below has a fallback.
 */
const statusColors: Partial<Record<string, string>> = { DONE: 'green', TESTING: 'violet', DROP: 'gray' };
/**
 * Size of the one page that is read; there is no paging, so further milestones don't appear.
 */
const mostShown = 100;

type Props = { testCase: TestCase; onNavigate: (path: string) => void };

export function ConnectedMilestonesList({ testCase, onNavigate }: Props) {
  const { t } = useTranslation();
  const { data } = useTestCaseMilestones(testCase.id, testCase.projectId, 1, mostShown);
  // Without data, as during the first reading, the list counts as empty and the text for no
  // milestones is shown.
  const milestones = data?.data ?? [];
  return (
    <section className="vostrel-testcase-detail-view__section">
      <Title order={3} size="h5">
        {t('testcases.detail.connectedMilestones')}
      </Title>
      {milestones.length === 0 && (
        <Text size="sm" c="dimmed" fs="italic">
          {t('testcases.detail.noConnectedMilestones')}
        </Text>
      )}
      {milestones.map(({ id, title, status }) => (
        <button
          key={id}
          type="button"
          className="vostrel-testcase-detail-view__milestone"
          onClick={() =>
            onNavigate(
              `/projects/${encodeURIComponent(testCase.projectId)}/milestones/${encodeURIComponent(id)}`,
            )
          }
        >
          <span title={title}>{title}</span>
          <Badge variant="light" color={statusColors[status] ?? 'orange'}>
            {t(MILESTONE_STATUS_KEYS[status])}
          </Badge>
        </button>
      ))}
    </section>
  );
}
