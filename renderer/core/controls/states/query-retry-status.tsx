import { Group, Loader, Text } from '@mantine/core';
import { MAPPING_SNAPSHOT_MAX_RETRIES } from '../../data/whole-project.ts';
import { useTranslation } from '../../language/use-translation.ts';

/** Says that a failed reading is being tried again, and which attempt this is. */
export function QueryRetryStatus({ failureCount }: { failureCount: number }) {
  const { t } = useTranslation();
  if (failureCount < 1) return null;
  const maxAttempts = MAPPING_SNAPSHOT_MAX_RETRIES;
  return (
    <Group role="status" aria-live="polite" aria-atomic gap="xs">
      <Loader size="xs" aria-hidden />
      <Text size="sm" c="dimmed">
        {t('api.workspace.retrying', { attempt: Math.min(failureCount, maxAttempts), maxAttempts })}
      </Text>
    </Group>
  );
}
