/*
 * Reads the phones through a query and reads them again whenever the inventory event fires.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { onDeviceInventoryChange } from '../../core/native-ports/devices/device-inventory-event.ts';
import { requireBridge } from '../../core/native-ports/require-bridge.ts';
import { COMPUTER_READ, computerKeys } from './computer-reads.ts';

/** The phones that this computer sees. A failed read knows of none. */
export function useDevices(options: { enabled?: boolean; refetchInterval?: number } = {}) {
  const { data, isError, isFetching, refetch } = useQuery({
    ...COMPUTER_READ,
    ...options,
    queryKey: computerKeys.devices,
    queryFn: () => requireBridge().listDevices(),
  });

  useEffect(() => onDeviceInventoryChange(() => void refetch()), [refetch]);

  // After a failed refetch the query still holds its earlier data, so the error is checked first:
  // two phones from the last good read become an empty list.
  return {
    devices: (!isError && data) || [],
    hasFailed: isError,
    isFetching,
    refresh: () => void refetch(),
  };
}
