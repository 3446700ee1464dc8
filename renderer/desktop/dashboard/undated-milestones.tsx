/*
 * Lists milestones that have neither a start nor an end and so cannot get a bar in the calendar.
 * The caller picks them out with periodOf; no date is looked at here, and the given order is kept.
 */
import { Text, Title, UnstyledButton } from '@mantine/core';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { MilestoneStatusBadge } from './milestone-status-badge.tsx';

type Props = { milestones: Milestone[]; onOpen: (milestoneId: string) => void };

export function UndatedMilestones({ milestones, onOpen }: Props) {
  const { t } = useTranslation();
  // Leaves out the heading too when there is nothing to list.
  if (milestones.length === 0) return null;
  return (
    <section>
      <Title order={4} size="h6" mb={4}>
        {t('desktopDashboard.undated')}
      </Title>
      {milestones.map(({ id, title, status }) => (
        <UnstyledButton key={id} className="vostrel-milestone-calendar__undated" onClick={() => onOpen(id)}>
          <MilestoneStatusBadge status={status} />
          <Text component="span" size="sm" lineClamp={2} lang={writtenLanguage(title)}>
            {title}
          </Text>
        </UnstyledButton>
      ))}
    </section>
  );
}
