/*
 * Renders the device field against a stubbed desktop bridge and checks what it reports while an
 * emulator boots, fails to boot or already runs. The helper keeps the boot pending, so a test can
 * pick the emulator, look at the waiting state and then settle the boot with a reply of its
 * choice. The change handler is a mock whose full list of calls is compared, so one report too
 * many fails a test just as a missing one does.
 */
import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import type { VirtualDeviceStartReply } from '../../../../shared/contracts/devices/virtual-devices.ts';
import { showWidgets } from '../../../core/controls/widget-page.fixture.tsx';
import { PageSession } from '../../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../../core/session/session-query-client.ts';
import { DesktopDeviceSelect } from './desktop-device-select.tsx';
import type { DeviceOption } from './device-option.ts';

const emulator = { id: 'android:Pixel', name: 'Pixel', platform: 'android', deviceId: null };
const started: VirtualDeviceStartReply = {
  success: true,
  device: { deviceId: 'emulator-5554', platform: 'android', status: 'READY', isRealDevice: false },
};

/** Shows the field on a computer with one emulator, which boots when `boot` is called, unless it runs already. */
function showField(
  onPrepared?: () => Promise<null>,
  data: DeviceOption[] = [],
  runningId: string | null = null,
) {
  // Stays pending until `boot` resolves it, so the waiting state lasts as long as a test needs.
  const booting = Promise.withResolvers<VirtualDeviceStartReply>();
  vi.stubGlobal('desktopBridge', {
    listVirtualDevices: async () => ({ devices: [{ ...emulator, deviceId: runningId }], unavailable: [] }),
    startVirtualDevice: () => booting.promise,
  });
  // The field's `value` stays null whatever is reported, so a choice shows up in the calls of this
  // mock.
  const onChange = vi.fn();
  const client = createSessionQueryClient();
  const field = (contextKey: string) => (
    <PageSession client={client}>
      <DesktopDeviceSelect
        {...{ contextKey, onChange, onPrepared }}
        label="Device"
        data={data}
        value={null}
      />
    </PageSession>
  );
  const { rerender } = showWidgets(field('one project'));
  return {
    onChange,
    boot: async (reply: VirtualDeviceStartReply) => {
      booting.resolve(reply);
      // Waits for the mutation to settle. Reports may follow a little later, which is why the
      // tests then wait for a text before they compare calls.
      await vi.waitFor(() => expect(client.isMutating()).toBe(0));
    },
    serve: (contextKey: string) => rerender(field(contextKey)),
    pickEmulator: async () => {
      fireEvent.click(screen.getByRole('combobox', { name: 'Device' }));
      const search = screen.getByRole('textbox', { name: catalogs['deviceSelect.search'].ko });
      // Case is ignored: 'PIX' is compared as 'pix' with 'pixel'.
      fireEvent.change(search, { target: { value: 'PIX' } });
      fireEvent.click(await screen.findByRole('option', { name: /Pixel/ }));
      await screen.findByText(catalogs['deviceSelect.starting'].ko);
    },
  };
}

// Each pick first reports null, which clears the earlier choice. A second report follows only if
// the boot yields a usable value; an `onPrepared` that answers null and a failed reply both end in
// the same message.
test.for([
  ['runs', undefined, started, [[null], ['emulator-5554']], 'deviceSelect.help'],
  ['is of no use', async () => null, started, [[null]], 'deviceSelect.failed'],
  ['does not boot', undefined, { success: false, code: 'BOOT_TIMEOUT' }, [[null]], 'deviceSelect.failed'],
] as const)('an emulator that %s', async ([, onPrepared, reply, reports, message]) => {
  const { onChange, boot, pickEmulator } = showField(onPrepared);
  await pickEmulator();
  await boot(reply);
  await screen.findByText(catalogs[message].ko);
  expect(onChange.mock.calls).toEqual(reports);
});

test('an emulator that was started for one project is not chosen for the next', async () => {
  const { onChange, boot, serve, pickEmulator } = showField();
  const isLookedFor = vi.fn();
  window.addEventListener('vostrel-device-inventory-changed', isLookedFor);
  await pickEmulator();
  // The new key remounts the inner field, so nothing awaits the boot begun above and this field is
  // enabled. Going back mounts yet another one, which does not take up the old boot either.
  serve('another project');
  expect(screen.getByRole('combobox', { name: 'Device' })).toHaveProperty('disabled', false);
  serve('one project');
  await boot(started);
  await screen.findByText(catalogs['deviceSelect.help'].ko);
  expect(onChange.mock.calls).toEqual([[null]]);
  // The field that awaits a device announces the change, and that field is gone.
  expect(isLookedFor).not.toHaveBeenCalled();
});

test('a running emulator is found by its own name, as all of them are of one model', async () => {
  const deviceId = 'emulator-5554';
  const label = 'sdk gphone64 (emulator-5554)';
  showField(
    undefined,
    [{ value: 'd1', label, deviceId, platform: 'android', isRealDevice: false }],
    deviceId,
  );
  fireEvent.click(screen.getByRole('combobox', { name: 'Device' }));
  const search = screen.getByRole('textbox', { name: catalogs['deviceSelect.search'].ko });
  fireEvent.change(search, { target: { value: 'PIX' } });
  await screen.findByRole('option', { name: /Pixel.*sdk gphone64/ });
});

test('the only phone is chosen by itself, unless an emulator is being started instead', async () => {
  const phone = {
    value: 'p1',
    label: 'Phone',
    deviceId: 'p1',
    platform: 'android',
    isRealDevice: true,
  } as const;
  const { onChange, pickEmulator } = showField(undefined, [phone]);
  // The phone is the single ready device, although the stopped emulator is known too.
  expect(onChange.mock.calls).toEqual([['p1']]);
  await pickEmulator();
  expect(onChange.mock.calls).toEqual([['p1'], [null]]);
});
