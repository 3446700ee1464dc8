import { Button, Group, Stack, Text } from '@mantine/core';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  opened: boolean;
  count: number;
  isDeleting: boolean;
  onConfirm: () => void;
  onClose: () => void;
};

/** Asks before test cases leave a runner together with what was recorded about them. */
export function ExclusionDialog({ opened, count, isDeleting, onConfirm, onClose }: Props) {
  const { t } = useTranslation();
  return (
    <AppModal
      opened={opened}
      onClose={() => !isDeleting && onClose()}
      title={t('testRunners.bulkExcludeTitle')}
      withCloseButton={!isDeleting}
    >
      <Stack>
        <div>
          <Text size="sm">{t('testRunners.bulkExcludeConfirm', { count })}</Text>
          <Text size="sm" c="dimmed" mt="xs">
            {t('testRunners.bulkExcludeDescription')}
          </Text>
        </div>
        <Group justify="flex-end" gap="xs">
          <Button variant="default" data-autofocus disabled={isDeleting} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button color="red" loading={isDeleting} disabled={count === 0} onClick={onConfirm}>
            {t('testRunners.bulkExcludeAction')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}
