/*
 * Sums up the holiday queries of the years on screen in short messages for loading, being offline
 * and failure. The messages do not exclude each other: one year may still be loading while another
 * has failed.
 */
import { Button, Group, Text } from '@mantine/core';
import type { usePublicHolidays } from '../../core/data/public-holidays.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { years: ReturnType<typeof usePublicHolidays> };

/** Says why holidays are missing from the calendar, which works without them. */
export function HolidayStatus({ years }: Props) {
  const { t } = useTranslation();
  // Kept as a list because the retry button refetches just these years and leaves the loaded ones
  // alone. A grid that reaches from December into January can have one of each.
  const failed = years.filter((year) => year.isError);
  return (
    <Group gap="xs" className="vostrel-milestone-calendar__holiday-status" role="status">
      {years.some((year) => year.fetchStatus === 'fetching') && (
        <Text size="xs" c="dimmed">
          {t('desktopDashboard.holidayLoading')}
        </Text>
      )}
      {years.some((year) => year.fetchStatus === 'paused') && (
        <Text size="xs" c="dimmed">
          {t('desktopDashboard.holidayOffline')}
        </Text>
      )}
      {failed.length > 0 && (
        <>
          <Text size="xs" c="dimmed">
            {t('desktopDashboard.holidayError')}
          </Text>
          <Button
            variant="default"
            size="compact-xs"
            onClick={() => void Promise.all(failed.map((year) => year.refetch()))}
          >
            {t('common.retry')}
          </Button>
        </>
      )}
    </Group>
  );
}
