/*
 * Draws one test plan as a table row, with a menu at its end for editing and deleting. A click on
 * the row calls onOpen, while the actions cell stops clicks from travelling on, so using the menu
 * doesn't open the plan as well. TestPlanRow keeps the props the row itself needs and passes the
 * rest to PlanMenu, which hands the plan back to the chosen callback.
 */
import { ActionIcon, Menu, Table } from '@mantine/core';
import { IconDots, IconPencil, IconTrash } from '@tabler/icons-react';
import type { ComponentProps } from 'react';
import { PlatformBadge } from '../../core/controls/platforms/platform-badge.tsx';
import { RefusableMenuItem } from '../../core/controls/refusable-menu-item.tsx';
import type { TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { formatLocalDate } from '../../core/data/public-holidays.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TitledCell } from '../titled-cell.tsx';

export type TestPlanActions = {
  onEdit: (plan: TestPlan) => void;
  onDelete: (plan: TestPlan) => void;
  /** Why plans can't be edited or deleted now. */
  editRefusal: string | undefined;
  /**
   * Kept apart from editRefusal, as the two can differ: usePlanRefusals refuses edits in a
   * milestone that is DONE, but not deletion on that ground.
   */
  deleteRefusal: string | undefined;
  /** The plan whose deletion is under way. */
  deletingId: string | undefined;
};

type Props = TestPlanActions &
  Pick<ComponentProps<'tr'>, 'ref' | 'onFocus'> & { plan: TestPlan; onOpen: () => void };

/**
 * ref and onFocus are named here so that they land on the table row and not among the actions. A
 * plan without a runnerCount is shown with 0.
 */
export function TestPlanRow({ plan, onOpen, ref, onFocus, ...actions }: Props) {
  const { t } = useTranslation();
  return (
    <Table.Tr ref={ref} onFocus={onFocus} className="vostrel-test-plan-table__row" onClick={onOpen}>
      <Table.Td>
        <PlatformBadge platform={plan.platform} />
      </Table.Td>
      <TitledCell {...plan} />
      <Table.Td>{t('testRunners.count', { count: plan.runnerCount ?? 0 })}</Table.Td>
      <Table.Td className="vostrel-test-plan-table__date">
        {formatLocalDate(new Date(plan.createdAt))}
      </Table.Td>
      <Table.Td className="vostrel-test-plan-table__actions" onClick={(event) => event.stopPropagation()}>
        <PlanMenu {...actions} plan={plan} />
      </Table.Td>
    </Table.Tr>
  );
}

/**
 * React passes events up its own tree even when a dropdown is drawn elsewhere in the page, so
 * clicks on the items end at the row's actions cell too. The loader shows when deletingId is this
 * plan's id, and the reason ids contain that id to differ between rows.
 */
function PlanMenu({ plan, ...actions }: TestPlanActions & { plan: TestPlan }) {
  const { t } = useTranslation();
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon
          variant="subtle"
          color="gray"
          aria-label={`${t('common.actions')}: ${plan.title}`}
          loading={actions.deletingId === plan.id}
        >
          <IconDots size={16} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <RefusableMenuItem
          leftSection={<IconPencil size={16} aria-hidden />}
          refusal={actions.editRefusal}
          reasonId={`test-plan-edit-reason-${plan.id}`}
          onClick={() => actions.onEdit(plan)}
        >
          {t('common.edit')}
        </RefusableMenuItem>
        <RefusableMenuItem
          color="var(--mantine-color-error)"
          leftSection={<IconTrash size={16} aria-hidden />}
          refusal={actions.deleteRefusal}
          reasonId={`test-plan-delete-reason-${plan.id}`}
          onClick={() => actions.onDelete(plan)}
        >
          {t('common.delete')}
        </RefusableMenuItem>
      </Menu.Dropdown>
    </Menu>
  );
}
