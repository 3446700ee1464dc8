import { Alert, Button, Group, Text } from '@mantine/core';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { message: MessageKey; isRetrying: boolean; onRetry: () => void; onClose?: () => void };

export function LoadFailure({ message, isRetrying, onRetry, onClose }: Props) {
  const { t } = useTranslation();
  return (
    <Alert color="orange" title={t('common.error')} className="vostrel-testcase-pages__failure">
      <Text size="sm">{t(message)}</Text>
      <Group gap="xs" mt="sm">
        <Button size="xs" variant="default" loading={isRetrying} onClick={onRetry}>
          {t('common.retry')}
        </Button>
        {onClose && (
          <Button size="xs" variant="default" onClick={onClose}>
            {t('common.close')}
          </Button>
        )}
      </Group>
    </Alert>
  );
}
