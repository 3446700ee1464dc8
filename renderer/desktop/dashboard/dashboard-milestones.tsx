/*
 * Lists milestones in the order they come in, each with a button for title, status and dates. The
 * progress sits beside that button rather than inside it, and loads separately for each row.
 */
import { Text, UnstyledButton } from '@mantine/core';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { MilestoneProgress } from './milestone-progress.tsx';
import { MilestoneStatusBadge } from './milestone-status-badge.tsx';

type Props = {
  projectId: string;
  milestones: Milestone[];
  onOpen: (milestoneId: string) => void;
};

export function DashboardMilestones({ projectId, milestones, onOpen }: Props) {
  const { t, language } = useTranslation();
  // A bare YYYY-MM-DD is parsed as midnight UTC, so it must be formatted in UTC too. In a time
  // zone west of that, 2026-03-01 would otherwise appear as 28 February.
  const format = new Intl.DateTimeFormat(language, { dateStyle: 'short', timeZone: 'UTC' });
  // Cutting to ten characters drops any time of day. Each end is handled on its own, so a
  // milestone with a single date shows the text for no date on the other side.
  const dateOf = (date: string | null) =>
    date ? format.format(new Date(date.slice(0, 10))) : t('desktopDashboard.noDate');
  return (
    <ul className="vostrel-milestone-list">
      {milestones.map((milestone) => (
        <li key={milestone.id} className="vostrel-milestone-list__item">
          <UnstyledButton className="vostrel-milestone-list__open" onClick={() => onOpen(milestone.id)}>
            <Text
              component="span"
              fw={600}
              className="vostrel-milestone-list__title"
              lang={writtenLanguage(milestone.title)}
            >
              {milestone.title}
            </Text>
            <MilestoneStatusBadge status={milestone.status} />
            <Text component="span" size="sm" c="dimmed">
              {dateOf(milestone.startDate)} — {dateOf(milestone.endDate)}
            </Text>
          </UnstyledButton>
          <MilestoneProgress projectId={projectId} milestone={milestone} />
        </li>
      ))}
    </ul>
  );
}
