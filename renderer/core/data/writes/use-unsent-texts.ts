import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { failedWrites, keepFailedWrite } from '../../errors/failed-writes.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { useKeptWork } from '../../session/kept-work.ts';

/**
 * Shows a user who signs in again which texts were on their way, or refused, when the session ended. They can be copied
 * from there; where they belonged may have changed.
 */
export function useUnsentTexts(): void {
  const { t } = useTranslation();
  const client = useQueryClient();
  const texts = useKeptWork<string[]>('unsent texts', () => {
    const pending = client.getMutationCache().findAll({ status: 'pending' });
    const sent = pending.flatMap(({ meta, state }) => meta?.textOf?.(state.variables) ?? []);
    return [...failedWrites().map(({ what }) => what), ...sent];
  });
  useEffect(() => {
    for (const what of texts ?? [])
      keepFailedWrite({ what, reason: t('desktopWorkspace.notStoredSignedOut') });
  }, [texts, t]);
}
