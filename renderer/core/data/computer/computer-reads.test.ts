import { act, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { openSession } from '../../session/page-session.fixture.tsx';
import { useDevices } from './use-devices.ts';
import { useDiagnostics } from './use-diagnostics.ts';

test('devices and diagnostics are read again once the window is back online', async () => {
  const bridge = { listDevices: vi.fn(async () => []), getDiagnostics: vi.fn(async () => ({})) };
  Object.assign(window, { desktopBridge: bridge });
  const { use } = openSession();
  const reads = [use(useDevices), use(useDiagnostics)];
  await waitFor(() => expect(reads.some(({ current }) => current.isFetching)).toBe(false));

  act(() => void window.dispatchEvent(new Event('offline')));
  act(() => void window.dispatchEvent(new Event('online')));
  await waitFor(() => expect(bridge.listDevices).toHaveBeenCalledTimes(2));
  await waitFor(() => expect(bridge.getDiagnostics).toHaveBeenCalledTimes(2));
});
