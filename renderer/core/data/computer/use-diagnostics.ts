import { useQuery } from '@tanstack/react-query';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { COMPUTER_QUERY_OPTIONS, computerKeys } from './computer-reads.ts';

/** What is ready on this computer for automation, for both mobile platforms. */
export function useDiagnostics() {
  const { data, isError, isFetching, refetch } = useQuery({
    ...COMPUTER_QUERY_OPTIONS,
    queryKey: computerKeys.diagnostics,
    queryFn: () => getDesktopBridge().getDiagnostics(),
  });
  return { diagnostics: isError ? undefined : data, isFetching, refresh: () => void refetch() };
}
