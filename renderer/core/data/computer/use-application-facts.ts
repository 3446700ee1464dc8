import { useQuery } from '@tanstack/react-query';
import { useTranslation } from '../../language/use-translation.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { COMPUTER_QUERY_OPTIONS, computerKeys } from './computer-reads.ts';

/** Which version runs on which system, in words for the settings. */
export function useApplicationFacts(): { version: string; platform: string } {
  const { t } = useTranslation();
  const { data, isError } = useQuery({
    ...COMPUTER_QUERY_OPTIONS,
    queryKey: computerKeys.facts,
    queryFn: async () => {
      const bridge = getDesktopBridge();
      return { version: await bridge.getAppVersion(), platform: await bridge.getPlatform() };
    },
    staleTime: Number.POSITIVE_INFINITY,
  });
  const unknown = isError ? 'N/A' : t('common.loading');
  return data ?? { version: unknown, platform: unknown };
}
