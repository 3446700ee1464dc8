import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { createDesktopBridge } from './create-desktop-bridge.ts';

function createBridge() {
  const events = new EventEmitter();
  const invoke = vi.fn(async () => 'reply');
  const ipc = {
    invoke,
    on: events.on.bind(events),
    removeListener: events.removeListener.bind(events),
  } as unknown as Parameters<typeof createDesktopBridge>[0];
  return { bridge: createDesktopBridge(ipc, 'linux'), events, invoke };
}

test('sends one argument where the channel takes one, and none elsewhere', async () => {
  const { bridge, invoke } = createBridge();
  const methods = bridge as unknown as Record<string, (...given: unknown[]) => Promise<unknown>>;
  await methods.setServerUrl?.('https://one.example', 'surplus');
  await methods.getAppVersion?.('surplus');
  expect(invoke.mock.calls).toEqual([['auth:set-server-url', 'https://one.example'], ['app:get-version']]);
});

test('ends exactly the subscription that is ended, and hides the event itself from the page', () => {
  const { bridge, events } = createBridge();
  const [first, second] = [vi.fn(), vi.fn()];
  const end = bridge.onNavigate(first);
  bridge.onNavigate(second);
  end();
  events.emit('app:navigate', { sender: 'secret' }, 'back');
  expect(first).not.toHaveBeenCalled();
  expect(second.mock.calls).toEqual([['back']]);
});

test('passes on project ids alone when a question waits', () => {
  const { bridge, events } = createBridge();
  const callback = vi.fn();
  bridge.onDiscoveryAttention(callback);
  for (const value of ['a/b', 'a b', 7, 'x'.repeat(201), 'project_1-a'])
    events.emit('discovery:attention', {}, value);
  expect(callback.mock.calls).toEqual([['project_1-a']]);
});
