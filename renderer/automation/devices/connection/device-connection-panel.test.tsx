/*
 * Renders the whole connection panel against a stubbed desktop bridge and checks what a user reads
 * there. `showPanel` installs the bridge before it mounts the panel, with the given devices and a
 * worker that starts out running a test on `phone`. The project id is empty throughout, so the
 * tests cover what the panel shows without a project.
 */
import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { showWidgets } from '../../../core/controls/widget-page.fixture.tsx';
import { PageSession } from '../../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../../core/session/session-query-client.ts';
import { DeviceConnectionPanel } from './device-connection-panel.tsx';

const serverUrl = 'https://qa.example';
/**
 * Expected texts are looked up by message key, so a reworded message needs no change in the
 * assertions.
 */
const text = (key: MessageKey) => catalogs[key].ko;
const phone: DeviceInfo = {
  deviceId: 'R3CW',
  platform: 'android',
  platformVersion: 'Android 14',
  model: 'Galaxy',
  status: 'READY',
  isRealDevice: true,
};
const running: WorkerState = {
  status: 'running',
  deviceId: phone.deviceId,
  platform: 'android',
  task: {
    serverUrl,
    userId: 'u1',
    projectId: 'p1',
    runId: 'r1',
    testCaseId: null,
    testCaseTitle: 'Buy a ticket',
    appId: null,
    appVersion: null,
    scenarioVersion: 3,
  },
};

function showPanel(devices: DeviceInfo[]) {
  // Shared by `getWorkerState` and `stopWorker`: once stopped, a later read of the state answers
  // `stopped` too and can't bring the stop button back.
  let state = running;
  vi.stubGlobal('desktopBridge', {
    listDevices: async () => devices,
    getWorkerState: async () => state,
    stopWorker: async () => {
      state = { ...running, status: 'stopped' };
      return state;
    },
  });
  showWidgets(
    <PageSession client={createSessionQueryClient()}>
      <DeviceConnectionPanel projectId="" onOpenWorkerRun={() => {}} />
    </PageSession>,
  );
}

// The bridge reports the phone as READY, yet BUSY is expected, because the worker runs a test on
// it. That also disables its helper button. The OFFLINE emulator is left out of the list.
test('without a project the devices and the run of this computer still show', async () => {
  const emulator = { ...phone, deviceId: 'emulator-5554', model: 'Switched off', isRealDevice: false };
  showPanel([phone, { ...emulator, status: 'OFFLINE' }]);
  await screen.findByText('Buy a ticket');
  screen.getByText(text('desktopWorker.task.running'));
  screen.getByText(text('deviceConnection.noProject'));
  screen.getByText(text('deviceConnection.notReady'));
  await screen.findByText(`Android 14 · ${text('deviceConnection.realDevice')}`);
  screen.getByText(text('deviceConnection.status.BUSY'));
  expect(screen.queryByText('Switched off')).toBeNull();
  expect(screen.getByRole('button', { name: new RegExp(text('androidHelpers.open')) })).toHaveProperty(
    'disabled',
    true,
  );
});

// With no device to take a name from, the panel falls back to the worker's device id. The stopped
// state keeps its task, so the run moves to the recent wording while the button goes.
test('the worker can be stopped also when its phone is no longer there', async () => {
  showPanel([]);
  const stop = await screen.findByRole('button', { name: text('desktopWorker.stop') });
  screen.getByText(`${text('desktopWorker.status.running')} · ${phone.deviceId}`);
  fireEvent.click(stop);
  await screen.findByText(text('desktopWorker.task.recent'));
  expect(screen.queryByRole('button', { name: text('desktopWorker.stop') })).toBeNull();
});

// The first two share platform and model and so show their ids; the Pixel's detail line ends with
// the kind.
test('two phones of one model are told apart by their ids', async () => {
  showPanel([phone, { ...phone, deviceId: 'R5TW' }, { ...phone, deviceId: 'R7UX', model: 'Pixel' }]);
  const kind = `Android 14 · ${text('deviceConnection.realDevice')}`;
  for (const detail of [`${kind} · R3CW`, `${kind} · R5TW`, kind]) await screen.findByText(detail);
});
