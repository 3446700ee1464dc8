/*
 * Reads a milestone's test counts and shows them as a ring with a legend and as rates. The raw
 * statistics pass once through readResultCounts, and both panels get the same counts, so their
 * figures agree. Without data, a failure is shown if there is one, and otherwise two placeholders.
 */
import { Paper, RingProgress, Skeleton, Text, Title } from '@mantine/core';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useMilestoneStats } from '../../core/data/milestones/milestones.ts';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './milestone-detail.css';
import { type ResultCounts, readResultCounts, shareOf } from './result-counts.ts';

/**
 * The order holds for both ring and legend. Each name is a field of the counts and the end of a
 * translation key, and each colour needs its shade after the dot, as the legend turns green.6 into
 * green-6 for a CSS variable.
 */
const parts = [
  { name: 'untested', color: 'gray.5' },
  { name: 'passed', color: 'green.6' },
  { name: 'failed', color: 'red.6' },
] as const;

const part = (name: string) => `vostrel-milestone-stats__${name}`;

/** How many of a milestone's tests were run, and with what result. */
export function MilestoneStatistics({ milestone }: { milestone: Milestone }) {
  const query = useMilestoneStats(milestone.id, milestone.projectId);
  // Counts already read stay in sight even if a later reload fails.
  if (query.data) {
    const counts = readResultCounts(query.data);
    return (
      <div className="vostrel-milestone-stats">
        <StatusBreakdown {...counts} />
        <PassRate {...counts} />
      </div>
    );
  }
  if (query.failureReason) return <QueryStateView query={query} message="common.error" centered={false} />;
  return (
    <div className="vostrel-milestone-stats" aria-busy="true">
      <Skeleton height={214} />
      <Skeleton height={214} />
    </div>
  );
}

/**
 * The ring is hidden from screen readers, as the legend gives the same shares in words and
 * numbers.
 */
function StatusBreakdown(counts: ResultCounts) {
  const { t, language } = useTranslation();
  const { total } = counts;
  // Of 40 tests with 30 passed, 10 untested and none failed, the ring gets 25 and 75. Dropping
  // zero counts keeps round caps from leaving a dot for them, and also avoids 0 / 0 when there are
  // no tests; a plain full ring is drawn then.
  const sections = parts
    .filter(({ name }) => counts[name] > 0)
    .map(({ name, color }) => ({ value: (counts[name] / total) * 100, color }));
  return (
    <Paper component="section" withBorder radius="md" p="md" className={part('breakdown')}>
      <Title order={3} size="h5">
        {t('milestones.statusBreakdown')}
      </Title>
      <div className={part('chart')}>
        <RingProgress
          size={108}
          thickness={12}
          roundCaps
          aria-hidden
          sections={total > 0 ? sections : [{ value: 100, color: 'var(--mantine-color-default-border)' }]}
        />
        <dl className={part('legend')}>
          {parts.map(({ name, color }) => (
            <div key={name} className={part('item')}>
              <dt>
                <span
                  className={part('dot')}
                  style={{ background: `var(--mantine-color-${color.replace('.', '-')})` }}
                />
                {t(`milestones.breakdown.${name}`)}
              </dt>
              <dd>{`${formatNumber(language, counts[name])} · ${shareOf(counts[name], total)}%`}</dd>
            </div>
          ))}
        </dl>
      </div>
    </Paper>
  );
}

/**
 * The pass rate is measured against all tests, not just those run: with 30 passed, 10 untested and
 * 40 in total, it is 30 of 40 and not 30 of 30.
 */
function PassRate({ total, passed, untested, executed }: ResultCounts) {
  const { t } = useTranslation();
  return (
    <Paper component="section" withBorder radius="md" p="md" className={part('rates')}>
      <Title order={3} size="h5" title={t('milestones.passRateDefinition')}>
        {t('milestones.passRate')}
      </Title>
      <p className={part('pass-rate')}>
        <span>{shareOf(passed, total)}%</span> {t('milestones.breakdown.passed').toLowerCase()}
      </p>
      <Text size="sm" c="dimmed">
        {t('milestones.passRateSummary', { passed, total, untested })}
      </Text>
      <Text size="sm" c="dimmed" title={t('milestones.executionRateDefinition')}>
        {t('milestones.executionRateSummary', { rate: shareOf(executed, total), executed, total })}
      </Text>
    </Paper>
  );
}
