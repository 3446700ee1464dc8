/*
 * Draws one runner as a table row: title, tester, progress, dates and buttons. A click on the row
 * opens the runner, while the buttons in the last cell call the handlers that came down from the
 * page. The row keeps no state; which buttons appear and which are disabled follows from the props
 * alone.
 */
import { ActionIcon, Avatar, Button, Group, Table, Text, Tooltip } from '@mantine/core';
import { IconPencil, IconPlayerPlay, IconTrash, type TablerIcon } from '@tabler/icons-react';
import type { ComponentProps } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { formatLocalDate } from '../../core/data/public-holidays.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TitledCell } from '../titled-cell.tsx';
import { countTestCases, RunnerProgress } from './runner-progress.tsx';

/**
 * What can be done with a runner, passed down unchanged from the list through the table to the
 * row. Leaving out an optional handler removes its button, whereas readOnly only disables the
 * buttons that run or change something.
 */
export type RunnerActions = {
  readOnly?: boolean;
  /** Without it runners cannot be run from here. */
  onRun?: (runner: TestRunner) => void;
  /** Without it there are no results to show from here. */
  onShowResults?: (runner: TestRunner) => void;
  onEdit: (runner: TestRunner) => void;
  onDelete: (runner: TestRunner) => void;
};

/**
 * The ref and onFocus come from the table's focus hook and must reach the row element itself.
 */
type Props = RunnerActions &
  Pick<ComponentProps<'tr'>, 'ref' | 'onFocus'> & { runner: TestRunner; onOpen: () => void };

const part = (name: string) => `vostrel-runner-table__${name}`;

/**
 * The last cell stops its clicks from bubbling. Without that, pressing Edit or Delete would also
 * count as a click on the row and open the runner.
 */
export function RunnerRow({ runner, onOpen, ref, onFocus, ...actions }: Props) {
  return (
    <Table.Tr ref={ref} onFocus={onFocus} className={part('row')} onClick={onOpen}>
      <TitledCell id={runner.id} title={runner.name} description={runner.description} />
      <Table.Td>
        <Tester {...runner} />
      </Table.Td>
      <Table.Td>
        <RunnerProgress runner={runner} />
      </Table.Td>
      <Table.Td className={part('date')}>{formatLocalDate(new Date(runner.createdAt))}</Table.Td>
      <Table.Td className={part('date')}>{formatLocalDate(new Date(runner.updatedAt))}</Table.Td>
      <Table.Td className={part('actions')} onClick={(event) => event.stopPropagation()}>
        <Actions {...actions} runner={runner} />
      </Table.Td>
    </Table.Tr>
  );
}

function Tester({ manager }: Pick<TestRunner, 'manager'>) {
  const { t } = useTranslation();
  // An empty name falls through to the email address, which ?? would not do. Without a manager
  // this is undefined, and the text for "no tester" is shown in italics.
  const name = manager?.name || manager?.email;
  return (
    <Group gap="xs" wrap="nowrap" className={part('tester')}>
      <Avatar src={manager?.profileImageUrl} name={name} size={28} alt="" />
      <Text
        size="sm"
        fs={manager ? undefined : 'italic'}
        c={manager ? undefined : 'dimmed'}
        truncate
        title={name}
      >
        {name ?? t('testRunners.noTester')}
      </Text>
    </Group>
  );
}

/**
 * The results button stays usable when read-only, as it changes nothing. Running needs at least
 * one test case besides the right to write, so a runner with a count of 0 has its run button
 * disabled.
 */
function Actions({
  runner,
  readOnly = false,
  onRun,
  onShowResults,
  onEdit,
  onDelete,
}: Omit<Props, 'onOpen'>) {
  const { t } = useTranslation();
  return (
    <Group gap={4} wrap="nowrap" justify="flex-end">
      {onShowResults && (
        <Button
          variant="subtle"
          size="compact-sm"
          aria-label={`${t('desktopWorkspace.results')}: ${runner.name}`}
          onClick={() => onShowResults(runner)}
        >
          {t('desktopWorkspace.results')}
        </Button>
      )}
      {onRun && (
        <Action
          label="runnerBatch.run"
          of={runner.name}
          icon={IconPlayerPlay}
          disabled={readOnly || countTestCases(runner) === 0}
          onClick={() => onRun(runner)}
        />
      )}
      <Action
        label="common.edit"
        of={runner.name}
        icon={IconPencil}
        disabled={readOnly}
        onClick={() => onEdit(runner)}
      />
      <Action
        label="common.delete"
        of={runner.name}
        icon={IconTrash}
        disabled={readOnly}
        onClick={() => onDelete(runner)}
      />
    </Group>
  );
}

type ActionProps = {
  /**
   * A message key and not a text: it is translated for both the tooltip and the spoken label.
   */
  label: MessageKey;
  /**
   * The runner's name, which tells apart the same buttons of different rows, as in "Delete: Night
   * train".
   */
  of: string;
  icon: TablerIcon;
  disabled: boolean;
  onClick: () => void;
};

/**
 * The icon is renamed to begin with a capital, since JSX would take a lower-case tag for an HTML
 * element. It is hidden from screen readers because the button carries the label.
 */
function Action({ label, of, icon: Icon, disabled, onClick }: ActionProps) {
  const { t } = useTranslation();
  return (
    <Tooltip label={t(label)}>
      <ActionIcon
        variant="subtle"
        color="gray"
        aria-label={`${t(label)}: ${of}`}
        disabled={disabled}
        onClick={onClick}
      >
        <Icon size={16} aria-hidden />
      </ActionIcon>
    </Tooltip>
  );
}
