/*
 * Loads the result counts of one milestone and shows them as a bar, a summary line and a figure
 * for each result. Until there is data, or after an error, the state of the query takes the place
 * of all this. Every share is taken of the same total.
 */
import { Progress, Text } from '@mantine/core';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { milestoneStatsQuery } from '../../core/data/milestones/milestones.ts';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';

type Props = { projectId: string; milestone: Pick<Milestone, 'id'> };

/** How many of a milestone's test records have a result, and which. */
export function MilestoneProgress({ projectId, milestone }: Props) {
  const isOnline = useOnlineStatus();
  const { t, language } = useTranslation();
  const stats = useDesktopQuery(milestoneStatsQuery(milestone.id, projectId), isOnline);
  // An error wins over data loaded earlier, so a failed refetch replaces figures that were already
  // on screen.
  if (!stats.data || stats.isError) {
    return (
      <QueryStateView
        className="vostrel-milestone-progress"
        query={stats}
        enabled={isOnline}
        centered={false}
      />
    );
  }

  // A status missing from the answer counts as 0.
  const { total = 0, SUCCESS = 0, FAIL = 0, PENDING = 0 } = stats.data.statuses;
  // A failure is a result too: 5 successes and 3 failures out of 10 make 8 resolved, or 80%.
  const resolved = SUCCESS + FAIL;
  // Without records the division would be 0 / 0, and NaN would reach both the bar and the text.
  const shareOf = (count: number) => (total === 0 ? 0 : (count / total) * 100);
  // Each share is rounded by itself, so the figures need not add up to 100: three equal thirds
  // read 33.3% each. The bar gets the unrounded shares.
  const percent = new Intl.NumberFormat(language, { maximumFractionDigits: 1 });
  const textOf = (count: number) => `${percent.format(shareOf(count))}%`;
  // The order matters: the first two become sections of the bar, and the remaining records are the
  // part left unfilled. Each key also completes the name of a translation.
  const results = [
    { key: 'success', count: SUCCESS, color: 'teal' },
    { key: 'failure', count: FAIL, color: 'red' },
    { key: 'remaining', count: PENDING, color: 'gray' },
  ] as const;
  return (
    <div className="vostrel-milestone-progress">
      <Text size="sm">
        {t('desktopDashboard.progress')} {textOf(resolved)} ·{' '}
        {t('desktopDashboard.resolved', { resolved, total })}
      </Text>
      <Progress.Root size="sm">
        {results.slice(0, 2).map(({ key, count, color }) => (
          <Progress.Section
            key={key}
            value={shareOf(count)}
            color={color}
            // Screen readers get the rounded figures below instead.
            withAria={false}
          />
        ))}
      </Progress.Root>
      <div className="vostrel-milestone-progress__results">
        {results.map(({ key, count, color }) => (
          <Text key={key} size="xs" c="dimmed">
            <span
              className="vostrel-milestone-progress__dot"
              style={{ background: `var(--mantine-color-${color}-filled)` }}
            />
            {t(`desktopDashboard.${key}`)} {textOf(count)} · {t('desktopDashboard.resultCount', { count })}
          </Text>
        ))}
      </div>
      <Text size="xs" c="dimmed">
        {t(total > 0 ? 'desktopDashboard.progressHelp' : 'desktopDashboard.noResults')}
      </Text>
    </div>
  );
}
