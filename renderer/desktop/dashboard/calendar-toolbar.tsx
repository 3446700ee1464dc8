/*
 * Shows the month's name, a button back to the current month and one arrow each for the month
 * before and after. It holds no month itself: a press passes a first-of-month date to onChange,
 * and the new name appears once the caller hands that date back as month.
 */
import { ActionIcon, Button, Group, Title, Tooltip } from '@mantine/core';
import { IconChevronLeft, IconChevronRight } from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { monthFrom } from './calendar-month.ts';

type Props = { month: Date; onChange: (month: Date) => void };

/**
 * The label serves as React key, tooltip and accessible name. Stepping by -1 from January 2026
 * gives 1 December 2025, because Date carries the month over into the year.
 */
const steps = [
  { by: -1, label: 'desktopDashboard.previousMonth', Icon: IconChevronLeft },
  { by: 1, label: 'desktopDashboard.nextMonth', Icon: IconChevronRight },
] as const;

export function CalendarToolbar({ month, onChange }: Props) {
  const { t, language } = useTranslation();
  const name = new Intl.DateTimeFormat(language, { year: 'numeric', month: 'long' }).format(month);
  return (
    <Group gap={4}>
      <Title order={4} size="h5" mr="auto" aria-live="polite">
        {name}
      </Title>
      <Button variant="default" size="xs" onClick={() => onChange(monthFrom(new Date(), 0))}>
        {t('desktopDashboard.today')}
      </Button>
      {steps.map(({ by, label, Icon }) => (
        <Tooltip key={label} label={t(label)}>
          <ActionIcon
            variant="default"
            size={30}
            aria-label={t(label)}
            onClick={() => onChange(monthFrom(month, by))}
          >
            <Icon size={16} aria-hidden />
          </ActionIcon>
        </Tooltip>
      ))}
    </Group>
  );
}
