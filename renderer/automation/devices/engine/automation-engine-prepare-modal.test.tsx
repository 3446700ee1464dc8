import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import { showWidgets } from '../../../core/controls/widget-page.fixture.tsx';
import { PageSession } from '../../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../../core/session/session-query-client.ts';
import { AutomationEnginePrepareModal } from './automation-engine-prepare-modal.tsx';

function showDialog(hindrance?: AppiumSetupError) {
  const prepareAppium = vi.fn(async (_request: object) => ({}) as object);
  vi.stubGlobal('desktopBridge', { prepareAppium, getDiagnostics: async () => ({}) });
  const onPrepared = vi.fn();
  showWidgets(
    <PageSession client={createSessionQueryClient()}>
      <AutomationEnginePrepareModal
        opened
        device="Pixel 8"
        platform="android"
        purpose="run"
        hindrance={hindrance}
        onClose={() => {}}
        onPrepared={onPrepared}
      />
    </PageSession>,
  );
  return { prepareAppium, onPrepared };
}

test('the engine is prepared once for two quick presses, and again after a failure', async () => {
  const { prepareAppium, onPrepared } = showDialog();
  const prepare = screen.getByRole('button', { name: catalogs['discoveryEngine.prepare'].ko });
  fireEvent.click(prepare);
  fireEvent.click(prepare);
  await screen.findByText(catalogs['discoveryEngine.failed'].ko);
  await screen.findByText(/SETUP_FAILED/);
  expect(prepareAppium).toHaveBeenCalledTimes(1);
  expect(onPrepared).not.toHaveBeenCalled();

  prepareAppium.mockResolvedValue({ success: true });
  fireEvent.click(screen.getByRole('button', { name: catalogs['common.retry'].ko }));
  await vi.waitFor(() => expect(onPrepared).toHaveBeenCalledTimes(1));
});

test('a computer without Node.js is promised an engine only once it has Node.js', async () => {
  const { prepareAppium, onPrepared } = showDialog(new AppiumSetupError('NODE_REQUIRED', 'RUNTIME'));
  screen.getByText(catalogs['discoveryEngine.nodeRequired'].ko);
  expect(screen.queryByText(catalogs['discoveryEngine.run.help'].ko)).toBeNull();

  prepareAppium.mockResolvedValue({ success: false, code: 'INSTALL_REQUIRED', stage: 'ENGINE' });
  fireEvent.click(screen.getByRole('button', { name: catalogs['common.retry'].ko }));
  await screen.findByText(catalogs['discoveryEngine.run.help'].ko);
  expect(screen.queryByRole('alert')).toBeNull();
  prepareAppium.mockResolvedValue({ success: true });
  fireEvent.click(screen.getByRole('button', { name: catalogs['discoveryEngine.prepare'].ko }));
  await vi.waitFor(() => expect(onPrepared).toHaveBeenCalledTimes(1));
  expect(prepareAppium.mock.calls).toEqual([
    [{ platform: 'android', allowInstall: false }],
    [{ platform: 'android', allowInstall: true }],
  ]);
});
