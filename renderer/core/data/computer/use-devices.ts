import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { invalidate } from '../cached-views.ts';
import { COMPUTER_QUERY_OPTIONS, computerKeys } from './computer-reads.ts';
import { onDeviceInventoryChange } from './device-inventory-event.ts';

const followMs = 5000;

/**
 * The phones that this computer sees; none after a failed read. The list follows the cable while it is shown, unless
 * the caller is always there.
 */
export function useDevices({ followsCable = true } = {}) {
  const { data, isError, isFetching, refetch } = useQuery({
    ...COMPUTER_QUERY_OPTIONS,
    refetchInterval: followsCable && followMs,
    queryKey: computerKeys.devices,
    queryFn: () => getDesktopBridge().listDevices(),
  });
  return {
    devices: (!isError && data) || [],
    hasFailed: isError,
    isFetching,
    refresh: () => void refetch(),
  };
}

/** Has the devices read again whenever a screen announces that others may be connected now. */
export function useDeviceChanges(): void {
  const client = useQueryClient();
  useEffect(() => onDeviceInventoryChange(() => void invalidate(client, computerKeys.devices)), [client]);
}
