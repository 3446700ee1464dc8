/*
 * Lays out the given plans as a table and turns the opening of a row into navigation. Each plan
 * becomes a TestPlanRow that gets the shared actions and refusals, its own props from rowProps,
 * and an onOpen that builds the path from the project, milestone and plan ids. Rows keep the order
 * of testPlans; nothing is sorted or fetched here.
 */
import { Table } from '@mantine/core';
import type { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import type { TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { testPlanPath } from '../runner-paths.ts';
import { type TestPlanActions, TestPlanRow } from './test-plan-row.tsx';
import './test-plan-table.css';

type Props = TestPlanActions & {
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  projectId: string;
  milestoneId: string;
  testPlans: readonly TestPlan[];
  /**
   * Called with the plan's id for each row, and the result is spread onto that row, which puts the
   * ref and onFocus on its table row.
   */
  rowProps: ReturnType<typeof useNextRow>;
};

/** One page of a milestone's plans. */
export function TestPlanTable({ navigate, projectId, milestoneId, testPlans, rowProps, ...actions }: Props) {
  const { t } = useTranslation();
  return (
    <Table.ScrollContainer type="native" minWidth={380} className="vostrel-test-plan-table">
      <Table verticalSpacing="sm" highlightOnHover>
        <Table.Thead>
          <Table.Tr>
            <Table.Th>{t('testPlans.platform')}</Table.Th>
            <Table.Th>{t('common.title')}</Table.Th>
            <Table.Th>{t('testPlans.runnerCount')}</Table.Th>
            <Table.Th className="vostrel-test-plan-table__date">{t('common.createdAt')}</Table.Th>
            <Table.Th w={80}>{t('common.actions')}</Table.Th>
          </Table.Tr>
        </Table.Thead>
        <Table.Tbody>
          {testPlans.map((plan) => (
            <TestPlanRow
              {...actions}
              {...rowProps(plan.id)}
              key={plan.id}
              plan={plan}
              onOpen={() => navigate(testPlanPath(projectId, milestoneId, plan.id))}
            />
          ))}
        </Table.Tbody>
      </Table>
    </Table.ScrollContainer>
  );
}
