import { Select, Title } from '@mantine/core';
import { type MouseEvent, memo, type SyntheticEvent } from 'react';
import { isPlainClick } from '../../core/controls/is-plain-click.ts';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { MilestoneArchivePreview } from '../archive/milestone-archive-preview.tsx';
import { milestonePath } from '../milestone-paths.ts';
import { MilestoneDueDate, MilestoneExecution } from './milestone-facts.tsx';
import { MILESTONE_STATUS_COLORS, milestoneStatuses } from './milestone-status-colors.ts';

type Props = {
  milestone: Milestone;
  projectId: string;
  onStatusChange: (milestone: Milestone, status: MilestoneStatus) => void;
  navigate: (path: string) => void;
  readOnly: boolean;
};

const keepFromCard = {
  onClick: (event: SyntheticEvent) => event.stopPropagation(),
  onPointerDown: (event: SyntheticEvent) => event.stopPropagation(),
};

/** Memoised: with every page that is read, hundreds of others stay as they are. */
export const MilestoneListCard = memo(function MilestoneListCard(props: Props) {
  const { milestone, projectId, onStatusChange, navigate, readOnly } = props;
  const { id, title, status, endDate, flowChartSnapshotId = null } = milestone;
  const { t } = useTranslation();
  const path = milestonePath(projectId, id);

  const follow = (event: MouseEvent) => {
    event.stopPropagation();
    if (!isPlainClick(event)) return;
    event.preventDefault();
    navigate(path);
  };
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: a larger target for the title's link, which the keys reach.
    <li className="vostrel-milestone-list__card" onClick={() => navigate(path)}>
      <div className="vostrel-milestone-list__head">
        <div>
          <Title order={3} size="h5" className="vostrel-milestone-list__heading">
            <a href={path} lang={writtenLanguage(title)} {...keepFromCard} onClick={follow}>
              {title}
            </a>
          </Title>
          <MilestoneDueDate endDate={endDate} />
        </div>
        <div {...keepFromCard}>
          <Select
            className="vostrel-milestone-list__status"
            size="xs"
            aria-label={`${t('milestones.changeStatus')} · ${title}`}
            data={milestoneStatuses.map((value) => ({ value, label: t(MILESTONE_STATUS_KEYS[value]) }))}
            value={status}
            onChange={(chosen) => chosen && chosen !== status && onStatusChange(milestone, chosen)}
            allowDeselect={false}
            disabled={readOnly}
            leftSection={
              <span
                className="vostrel-milestone-list__dot"
                style={{ background: `var(--mantine-color-${MILESTONE_STATUS_COLORS[status]}-filled)` }}
              />
            }
          />
        </div>
      </div>
      <MilestoneExecution milestone={milestone} />
      {(status === 'DONE' || status === 'DROP') && (
        <MilestoneArchivePreview projectId={projectId} snapshotId={flowChartSnapshotId} />
      )}
    </li>
  );
});
