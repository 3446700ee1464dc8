/*
 * Turns a status into a coloured label: TESTING becomes the blue one and any other status the gray
 * pending one, so a milestone that is no longer open must be filtered out beforehand.
 */
import { Badge } from '@mantine/core';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Whether an open milestone is under way or still to come. */
export function MilestoneStatusBadge({ status }: Pick<Milestone, 'status'>) {
  const { t } = useTranslation();
  return status === 'TESTING' ? (
    <Badge variant="light" size="sm" color="blue">
      {t('desktopDashboard.testing')}
    </Badge>
  ) : (
    <Badge variant="light" size="sm" color="gray">
      {t('desktopDashboard.pending')}
    </Badge>
  );
}
