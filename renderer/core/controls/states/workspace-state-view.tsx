import { Alert, Button, Group, Loader, Stack, Text } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { describeApiError } from '../../errors/describe-api-error.ts';
import { useTranslation } from '../../language/use-translation.ts';

export type WorkspaceStateViewProps = {
  loading?: boolean;
  /** Any failure; what it says to the user follows from the service's message key. */
  error?: unknown;
  /** Shows only when nothing is loading and nothing failed. */
  empty?: boolean;
  retry?: () => void;
  /** Another attempt is under way. */
  isRetrying?: boolean;
  /** What the user was doing when it failed; the cause follows it. */
  message?: MessageKey;
  /** Closes the place that has nothing to show. */
  onClose?: () => void;
  className?: string;
  centered?: boolean;
};

/** Says why a place has no content: it is loading, it failed, or there is none. Otherwise it takes no room. */
export function WorkspaceStateView({
  loading = false,
  error,
  empty = false,
  retry,
  isRetrying = false,
  message,
  onClose,
  className = '',
  centered = true,
}: WorkspaceStateViewProps) {
  const { t, language } = useTranslation();
  if (!loading && !error && !empty) return null;

  const layout = centered ? 'vostrel-desktop-workspace__state--centered' : '';
  return (
    <Stack
      className={['vostrel-desktop-workspace__state', layout, className].filter(Boolean).join(' ')}
      gap="sm"
      align={centered ? 'center' : 'flex-start'}
      justify={centered ? 'center' : undefined}
      mih={centered && loading ? 200 : undefined}
      // A failure is read out by itself.
      aria-live={error ? undefined : 'polite'}
    >
      {loading && <Loader size="sm" aria-label={t('common.loading')} />}
      {Boolean(error) && (
        // Otherwise all is read out again when its button begins or ends to wait.
        <Alert role="alert" aria-atomic={false} color="red" title={message && t(message)}>
          <div>{describeApiError(error, language).message}</div>
          {(retry || onClose) && (
            <Group gap="xs" mt="sm">
              {retry && (
                <Button variant="default" size="xs" loading={isRetrying} onClick={retry}>
                  {t('desktopWorkspace.retry')}
                </Button>
              )}
              {onClose && (
                <Button variant="default" size="xs" onClick={onClose}>
                  {t('common.close')}
                </Button>
              )}
            </Group>
          )}
        </Alert>
      )}
      {!loading && !error && (
        <Text size="sm" c="dimmed">
          {t('desktopWorkspace.empty')}
        </Text>
      )}
    </Stack>
  );
}
