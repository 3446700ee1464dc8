import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test } from 'vitest';
import { CaptureCollector } from '../../../main/devices/capture/capture-collector.ts';
import { WebDriverClient } from '../../../main/devices/webdriver/webdriver-client.ts';
import { closeBrowser } from '../screen/app-page.ts';
import { serveAutomation } from './serve.ts';

const server = serveAutomation();
afterAll(async () => {
  server.close();
  server.closeAllConnections();
  await closeBrowser();
});

test('a sample app is opened, typed into, scrolled and tapped on a phone of either kind', async () => {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  for (const platform of ['android', 'ios'] as const) {
    const driver = new WebDriverClient({ serverUrl: origin, platform, deviceId: 'phone-1' });
    const limits = { sessionStartTimeoutMs: 120_000 };
    await driver.startSession('example.dalmuri.app', { 'appium:noReset': true }, limits);
    const find = async (name: string) => {
      const id = platform === 'ios' ? name : `example.dalmuri.app:id/${name}`;
      return (await driver.findElement('resourceId', id))?.id ?? '';
    };
    await driver.tapElement(await find('start'));
    await driver.inputText(await find('from'), 'seoul');
    expect(await find('place_0')).toBe('');
    await driver.tapElement(await find('place_3'));
    expect(await find('departure_7')).toBe('');
    await driver.scroll('down', await find('departures'));
    await driver.tapElement(await find('departure_7'));

    const session = { driver, deviceId: 'phone-1', platform, assertLease: async () => {} };
    const { elements } = await new CaptureCollector(session).capture('phone-1');
    expect(elements.map(({ text }) => text)).toContain('Sleeper 4018');
    await driver.endSession();
  }
});
