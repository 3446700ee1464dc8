/*
 * Lays out a page of runners as a table that scrolls sideways when it gets narrower than its
 * minimum width. Each runner becomes a row that receives the shared actions, its own focus props
 * and a handler that navigates to its path. The header's columns must stay in the order of the
 * cells in the row component.
 */
import { Table } from '@mantine/core';
import type { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { runnerPath } from '../runner-paths.ts';
import { type RunnerActions, RunnerRow } from './runner-row.tsx';
import './runner-table.css';

type Props = RunnerActions & {
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  /**
   * This and the milestone's id serve only to build the path that a row opens.
   */
  projectId: string;
  milestoneId: string;
  runners: readonly TestRunner[];
  /**
   * Called with a runner's id for each row. The props it returns are spread on the row, which puts
   * the ref and the focus handler on its table row element.
   */
  rowProps: ReturnType<typeof useNextRow>;
};

/** One page of a plan's runners. */
export function RunnerTable({ navigate, projectId, milestoneId, runners, rowProps, ...actions }: Props) {
  // The column of buttons has no visible heading, so its header cell gets a spoken label instead.
  const { t } = useTranslation();
  return (
    <Table.ScrollContainer type="native" minWidth={600} className="vostrel-runner-table">
      <Table verticalSpacing="sm">
        <Table.Thead>
          <Table.Tr>
            <Table.Th>{t('testRunners.name')}</Table.Th>
            <Table.Th>{t('testRunners.tester')}</Table.Th>
            <Table.Th>{t('nav.testcases')}</Table.Th>
            <Table.Th className="vostrel-runner-table__date">{t('common.createdAt')}</Table.Th>
            <Table.Th className="vostrel-runner-table__date">{t('testRunners.updatedAt')}</Table.Th>
            <Table.Th className="vostrel-runner-table__actions" aria-label={t('common.actions')} />
          </Table.Tr>
        </Table.Thead>
        <Table.Tbody>
          {runners.map((runner) => (
            <RunnerRow
              {...actions}
              {...rowProps(runner.id)}
              key={runner.id}
              runner={runner}
              onOpen={() => navigate(runnerPath(projectId, milestoneId, runner.id))}
            />
          ))}
        </Table.Tbody>
      </Table>
    </Table.ScrollContainer>
  );
}
