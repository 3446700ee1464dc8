import { useTranslation } from '../language/use-translation.ts';

/**
 * What a list says that has nothing to choose, as it wouldn't open without a word. One that is still unread stays shut:
 * its screen says what it waits for.
 */
export function useEmptyMessage(options: readonly unknown[] | undefined): string | undefined {
  const { t } = useTranslation();
  return options && t('desktopWorkspace.empty');
}
