import { NativeSelect } from '@mantine/core';
import type { KeyboardEvent } from 'react';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MILESTONE_STATUS_COLORS, milestoneStatuses } from './milestone-status-colors.ts';

type Props = {
  milestone: Milestone;
  onChange: (status: MilestoneStatus) => void;
  disabled: boolean;
};

/** A native select, as a list may hold hundreds and the widget kit's own searches the whole page for each. */
export function MilestoneStatusSelect({ milestone: { title, status }, onChange, disabled }: Props) {
  const { t } = useTranslation();
  return (
    <NativeSelect
      className="vostrel-milestone-list__status"
      size="xs"
      aria-label={`${t('milestones.changeStatus')}: ${title}`}
      data={milestoneStatuses.map((value) => ({ value, label: t(MILESTONE_STATUS_KEYS[value]) }))}
      value={status}
      onChange={({ currentTarget }) => onChange(currentTarget.value as MilestoneStatus)}
      onKeyDown={openOnArrow}
      disabled={disabled}
      leftSection={
        <span
          className="vostrel-milestone-list__dot"
          style={{ background: `var(--mantine-color-${MILESTONE_STATUS_COLORS[status]}-filled)` }}
        />
      }
    />
  );
}

/** Opens the list, as on some systems an arrow key would choose the next status at once. */
function openOnArrow(event: KeyboardEvent<HTMLSelectElement>): void {
  if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
  event.preventDefault();
  event.currentTarget.showPicker();
}
