/*
 * Draws the part of a milestone that lies in one week as a button in that week's CSS grid. The
 * hovered milestone is kept by the parent, because one that crosses several weeks has several
 * bars: each reports the milestone's id, and all of them get isHovered back.
 */
import { Tooltip, UnstyledButton } from '@mantine/core';
import { IconChevronLeft, IconChevronRight } from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { type MilestoneSegment, periodOf } from './milestone-weeks.ts';

type Props = {
  segment: MilestoneSegment;
  /** The bar continues one of the week above, where the keyboard has reached the milestone already. */
  isRepeated: boolean;
  /** The pointer is over this or another part of the milestone. */
  isHovered: boolean;
  /**
   * Gets the id when the pointer enters and undefined when it leaves.
   */
  onHover: (milestoneId: string | undefined) => void;
  onOpen: (milestoneId: string) => void;
};

export function MilestoneBar({ segment, isRepeated, isHovered, onHover, onOpen }: Props) {
  const { t } = useTranslation();
  const { milestone, lane, startColumn, endColumn, continuesBefore, continuesAfter } = segment;
  // A segment is made only from a milestone with a period, so the empty object is there for the
  // types. Both days are those of the whole milestone, not of this week's part.
  const { start, end } = periodOf(milestone) ?? {};
  const status = t(milestone.status === 'TESTING' ? 'desktopDashboard.testing' : 'desktopDashboard.pending');
  // endColumn includes the last day but a CSS grid line ends before its number, so columns 2 to 4
  // become "2 / 5". Lanes count from 0 and row 1 lies above them, which puts lane 0 in row 2.
  return (
    <Tooltip label={`${milestone.title} (${start} – ${end})`} openDelay={300}>
      <UnstyledButton
        className="vostrel-milestone-calendar__bar"
        style={{ gridColumn: `${startColumn} / ${endColumn + 1}`, gridRow: lane + 2 }}
        data-status={milestone.status}
        data-hovered={isHovered || undefined}
        data-continues-before={continuesBefore || undefined}
        data-continues-after={continuesAfter || undefined}
        tabIndex={isRepeated ? -1 : undefined}
        aria-hidden={isRepeated || undefined}
        aria-label={`${milestone.title} · ${status} · ${start} – ${end}`}
        onPointerEnter={() => onHover(milestone.id)}
        onPointerLeave={() => onHover(undefined)}
        onClick={() => onOpen(milestone.id)}
      >
        {continuesBefore && <IconChevronLeft size={12} aria-hidden />}
        <span className="vostrel-milestone-calendar__status-dot" />
        <span className="vostrel-milestone-calendar__bar-title">{milestone.title}</span>
        {continuesAfter && <IconChevronRight size={12} aria-hidden />}
      </UnstyledButton>
    </Tooltip>
  );
}
