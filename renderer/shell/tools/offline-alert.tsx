import { Alert } from '@mantine/core';
import { useQueryClient } from '@tanstack/react-query';
import { desktopQueryKeys } from '../../core/data/query-keys.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

/** Says what cannot be done offline and how old the data on screen is. */
export function OfflineAlert() {
  const { t, language } = useTranslation();
  const { scope } = useShell();
  // The list of projects is read every few seconds, so its last answer tells when the service was last reached.
  const lastAnswer = useQueryClient().getQueryState(desktopQueryKeys.projectNavigation(scope))?.dataUpdatedAt;
  const time = lastAnswer ? new Date(lastAnswer).toLocaleTimeString(language) : '—';
  return (
    <Alert role="alert" color="red" title={t('desktopFrame.offline.title')}>
      {t('desktopFrame.offline.message', { time })}
    </Alert>
  );
}
