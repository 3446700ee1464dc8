import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../../core/controls/widget-page.fixture.tsx';
import { PageSession } from '../../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../../core/session/session-query-client.ts';
import { AutomationEnginePrepareModal } from './automation-engine-prepare-modal.tsx';

test('the engine is prepared once for two quick presses, and again after a failure', async () => {
  const prepareAppium = vi.fn(async () => ({}) as object);
  vi.stubGlobal('desktopBridge', { prepareAppium, getDiagnostics: async () => ({}) });
  const onPrepared = vi.fn();
  showWidgets(
    <PageSession client={createSessionQueryClient()}>
      <AutomationEnginePrepareModal
        opened
        device="Pixel 8"
        platform="android"
        purpose="run"
        onClose={() => {}}
        onPrepared={onPrepared}
      />
    </PageSession>,
  );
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
