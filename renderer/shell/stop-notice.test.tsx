import { act, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs } from '../../shared/catalogs/catalogs.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { showWidgets } from '../core/controls/widget-page.fixture.tsx';
import { StopNotice } from './stop-notice.tsx';

test('an emergency stop that is not confirmed is told until a later one succeeds', () => {
  const listeners: ((isConfirmed: boolean) => void)[] = [];
  const onEmergencyStopEnded: DesktopBridge['onEmergencyStopEnded'] = (listener) => {
    listeners.push(listener);
    return () => {};
  };
  Object.assign(window, { desktopBridge: { onEmergencyStopEnded } });
  showWidgets(<StopNotice className="notice" />);
  const end = (isConfirmed: boolean) => act(() => listeners.at(-1)?.(isConfirmed));
  const shown = () => screen.queryByText(catalogs['desktopExecution.stopUnconfirmed'].ko) !== null;
  expect(shown()).toBe(false);
  end(false);
  expect(shown()).toBe(true);
  end(true);
  expect(shown()).toBe(false);
});
