/*
 * Draws a runner's total, a bar split by status and the share that passed. The table row uses the
 * same count of test cases to decide whether a runner can be run.
 */
import { Group, Progress, Text } from '@mantine/core';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/**
 * The order here is the order of the sections in the bar, from left to right.
 */
const parts = [
  { status: 'SUCCESS', name: 'milestones.breakdown.passed', color: 'green.5' },
  { status: 'FAIL', name: 'milestones.breakdown.failed', color: 'red.6' },
  { status: 'PENDING', name: 'milestones.breakdown.untested', color: 'gray.5' },
] as const;

/**
 * A runner that comes without its counts is taken to have no test cases.
 */
export const countTestCases = (runner: TestRunner) => runner._count?.testCaseRecords ?? 0;

/** How many of a runner's test cases have passed, failed and are still to be tested. */
export function RunnerProgress({ runner }: { runner: TestRunner }) {
  const { t, language } = useTranslation();
  const total = countTestCases(runner);
  // A status that is missing from the counts reads as 0.
  const countOf = (status: (typeof parts)[number]['status']) => runner.statusCounts?.[status] ?? 0;
  // The total is the runner's own count, not the sum of the statuses. With 3 of 8 passed the
  // section is 37.5 wide and the text beside it says 38%; with no test cases every share is 0
  // instead of NaN.
  const shareOf = (count: number) => (total > 0 ? (count / total) * 100 : 0);
  return (
    <div className="vostrel-runner-table__progress">
      <Text size="xs" c="dimmed">
        {`Total: ${formatNumber(language, total)}`}
      </Text>
      <Group gap="xs" wrap="nowrap">
        <Progress.Root size={12} className="vostrel-runner-table__bar">
          {parts.map(({ status, name, color }) => {
            const count = countOf(status);
            return (
              <Progress.Section
                key={status}
                value={shareOf(count)}
                // The widget's own label would read out the unrounded share.
                withAria={false}
                role="img"
                color={color}
                aria-label={`${t(name)}: ${formatNumber(language, count)}`}
                title={`${t(name)}: ${formatNumber(language, count)}`}
              />
            );
          })}
        </Progress.Root>
        <Text size="xs" fw={600} className="vostrel-runner-table__passed">
          {Math.round(shareOf(countOf('SUCCESS')))}%
        </Text>
      </Group>
    </div>
  );
}
