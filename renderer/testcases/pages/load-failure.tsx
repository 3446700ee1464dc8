import { Alert, Button, Group, Text } from '@mantine/core';
import type { UseQueryResult } from '@tanstack/react-query';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /** What the user was doing. */
  message: MessageKey;
  query: Pick<UseQueryResult<unknown, unknown>, 'failureReason' | 'error' | 'isFetching' | 'refetch'>;
  onClose?: () => void;
};

/** Says from the first failed attempt on what could not be read, and why. */
export function LoadFailure({ message, query, onClose }: Props) {
  const { t, language } = useTranslation();
  return (
    <Alert role="alert" color="orange" title={t('common.error')} className="vostrel-testcase-pages__failure">
      <Text size="sm" fw={600}>
        {t(message)}
      </Text>
      <Text size="sm">{describeApiError(query.failureReason ?? query.error, language).message}</Text>
      <Group gap="xs" mt="sm">
        <Button size="xs" variant="default" loading={query.isFetching} onClick={() => void query.refetch()}>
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
