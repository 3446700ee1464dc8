/*
 * Turns a runner's count per status into two cards: a ring with a legend, and the share that
 * passed. The total is the sum of the counts handed in, and the ring's sections and the written
 * percentages go through the same share calculation, so they can't drift apart. The component is
 * memoized, so it draws again only when it gets another counts object or the language hook reports
 * a change.
 */
import { Paper, RingProgress, Text, Title } from '@mantine/core';
import { memo } from 'react';
import type { RecordStatus } from '../../core/data/milestones/milestone-records.ts';
import { drawnStatusColor, RECORD_STATUSES } from '../../core/data/test-records/record-status.ts';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { StatusDot } from './status-dot.tsx';

type Props = { statusCounts: Record<RecordStatus, number> };

/**
 * Keyed by status, so the legend can look up its text while it walks the same status list as the
 * ring.
 */
const labels = {
  SUCCESS: 'milestones.breakdown.passed',
  FAIL: 'milestones.breakdown.failed',
  PENDING: 'milestones.breakdown.untested',
} as const;

const part = (name: string) => `vostrel-runner-overview__${name}`;

/** How far the whole runner is, whatever the list below shows. */
export const StatusOverview = memo(function StatusOverview({ statusCounts }: Props) {
  const { t, language } = useTranslation();
  const total = RECORD_STATUSES.reduce((sum, status) => sum + statusCounts[status], 0);
  // Without the check an empty runner would divide 0 by 0 and show NaN.
  const shareOf = (count: number) => (total > 0 ? (count / total) * 100 : 0);
  // Each share is rounded by itself, so the legend need not add up to 100: counts of 1, 1 and 1
  // read 33% each.
  const percent = (count: number) => `${Math.round(shareOf(count))}%`;
  // A status without records gets no section in the ring, though the legend still lists it with
  // 0%. When nothing is left, the ring falls back to one full section in the empty colour.
  const sections = RECORD_STATUSES.filter((status) => statusCounts[status] > 0).map((status) => ({
    value: shareOf(statusCounts[status]),
    color: drawnStatusColor(status),
  }));
  return (
    <div className={part('summary')}>
      <Paper withBorder p="md" radius="md" className={part('breakdown')}>
        <Title order={3} size="h5">
          {t('milestones.statusBreakdown')}
        </Title>
        <div className={part('figures')}>
          <RingProgress
            size={190}
            thickness={28}
            roundCaps
            sections={sections.length > 0 ? sections : [{ value: 100, color: 'var(--runner-ring-empty)' }]}
            label={
              <div className={part('total')}>
                <Text fw={700} size="xl">
                  {formatNumber(language, total)}
                </Text>
                <Text size="xs" c="dimmed">
                  {t('milestones.testcase')}
                </Text>
              </div>
            }
          />
          <ul className={part('legend')}>
            {RECORD_STATUSES.map((status) => (
              <li key={status}>
                <StatusDot status={status} />
                <div>
                  <Text size="sm" fw={600}>
                    {`${formatNumber(language, statusCounts[status])} ${t(labels[status])}`}
                  </Text>
                  <Text size="xs" c="dimmed">
                    {percent(statusCounts[status])}
                  </Text>
                </div>
              </li>
            ))}
          </ul>
        </div>
      </Paper>
      <Paper withBorder p="md" radius="md" className={part('pass-rate')}>
        <div className={part('pass-rate-figure')}>{percent(statusCounts.SUCCESS)}</div>
        <Text fw={600}>{t('milestones.breakdown.passed')}</Text>
        <Text size="sm" c="dimmed">
          {t('milestones.passRateSummary', {
            passed: statusCounts.SUCCESS,
            total,
            untested: statusCounts.PENDING,
          })}
        </Text>
      </Paper>
    </div>
  );
});
