import { Alert, Button, Loader, Stack, Text } from '@mantine/core';
import { describeApiError } from '../errors/describe-api-error.ts';
import { useTranslation } from '../language/use-translation.ts';

type Props = {
  loading?: boolean;
  /** Any failure; what it says to the user follows from the service's message key. */
  error?: unknown;
  /** Shows only when nothing is loading and nothing failed. */
  empty?: boolean;
  retry?: () => void;
  className?: string;
  centered?: boolean;
};

/** Says why a place has no content: it is loading, it failed, or there is none. Otherwise it takes no room. */
export function WorkspaceStateView({
  loading = false,
  error,
  empty = false,
  retry,
  className = '',
  centered = true,
}: Props) {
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
      aria-live="polite"
    >
      {loading && <Loader size="sm" aria-label={t('common.loading')} />}
      {Boolean(error) && (
        <>
          <Alert color="red">{describeApiError(error, language).message}</Alert>
          {retry && (
            <Button variant="default" size="xs" onClick={retry}>
              {t('desktopWorkspace.retry')}
            </Button>
          )}
        </>
      )}
      {!loading && !error && (
        <Text size="sm" c="dimmed">
          {t('desktopWorkspace.empty')}
        </Text>
      )}
    </Stack>
  );
}
