/*
 * Shows one milestone as a card that opens it on a click anywhere but on its controls. The title
 * is a real link, so that the keyboard and the browser's own link actions work, while the status
 * select only reports a choice through onStatusChange and changes nothing itself. A finished
 * milestone also gets a preview of its archive. The memo holds only while the callbacks passed in
 * stay the same functions.
 */
import { Title } from '@mantine/core';
import { type MouseEvent, memo, type SyntheticEvent } from 'react';
import { useReturnFocus } from '../../core/controls/focus/remembered-screens.tsx';
import { isPlainClick } from '../../core/controls/is-plain-click.ts';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { isFinished } from '../../core/data/milestones/milestones.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { MilestoneArchivePreview } from '../archive/milestone-archive-preview.tsx';
import { milestonePath } from '../milestone-paths.ts';
import { MilestoneDueDate, MilestoneExecution } from './milestone-facts.tsx';
import { MilestoneStatusSelect } from './milestone-status-select.tsx';

type Props = {
  milestone: Milestone;
  projectId: string;
  onStatusChange: (milestone: Milestone, status: MilestoneStatus) => void;
  navigate: (path: string) => void;
  readOnly: boolean;
};

/**
 * Spread over the controls inside the card, so that neither a click nor a press on them bubbles up
 * to it. The link names its onClick after the spread, so `follow` replaces this one and has to
 * stop the event itself.
 */
const keepFromCard = {
  onClick: (event: SyntheticEvent) => event.stopPropagation(),
  onPointerDown: (event: SyntheticEvent) => event.stopPropagation(),
};

/** Memoised: with every page that is read, hundreds of others stay as they are. */
export const MilestoneListCard = memo(function MilestoneListCard(props: Props) {
  const { milestone, projectId, onStatusChange, navigate, readOnly } = props;
  const { id, title, status, endDate, flowChartSnapshotId = null } = milestone;
  const path = milestonePath(projectId, id);
  const link = useReturnFocus<HTMLAnchorElement>(id);

  const follow = (event: MouseEvent) => {
    // Comes before the check: a click that isn't plain is left to the browser, and would otherwise
    // still bubble to the card and open the milestone here as well.
    event.stopPropagation();
    if (!isPlainClick(event)) return;
    // Without this the browser would load the href itself besides the in-app navigation.
    event.preventDefault();
    navigate(path);
  };
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: a larger target for the title's link, which the keys reach.
    <li className="vostrel-milestone-list__card" onClick={() => navigate(path)}>
      <div className="vostrel-milestone-list__head">
        <div>
          <Title order={3} size="h5" className="vostrel-milestone-list__heading">
            <a ref={link} href={path} lang={writtenLanguage(title)} {...keepFromCard} onClick={follow}>
              {title}
            </a>
          </Title>
          <MilestoneDueDate endDate={endDate} />
        </div>
        <div {...keepFromCard}>
          <MilestoneStatusSelect
            milestone={milestone}
            onChange={(chosen) => onStatusChange(milestone, chosen)}
            disabled={readOnly}
          />
        </div>
      </div>
      <MilestoneExecution milestone={milestone} />
      {isFinished(status) && (
        <MilestoneArchivePreview projectId={projectId} snapshotId={flowChartSnapshotId} />
      )}
    </li>
  );
});
