import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PhoneState } from '../../dev/devices/screen/phone-state.ts';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';
import { openSimulator } from '../../dev/test/open-simulator.ts';

const site = openExplorationSite();
beforeEach(() => {
  Object.assign(site.control.explorer, { questionAt: null, screenLimit: 3 });
});

afterEach(() => void vi.restoreAllMocks());

const showing = (...screens: string[]): Partial<PhoneState> => ({
  trail: ['tonight', ...screens].map((screen) => ({ screen })),
});

test.each<[string, Partial<PhoneState>, (() => string)?]>([
  ['another app', showing('browser')],
  ['a question about permissions', showing('harbours', 'permission')],
  ['the start screen of the phone', { isOpen: false }],
  ['a screen that never rests', { isRestless: true }],
  ['what the system of an iPhone asks above the app', { above: 'question' }, openSimulator],
])('%s is left to the user', async (_, found, openDevice) => {
  const { reach, phone, controller, run } = await site.exploreFrom(found, openDevice?.());
  const { question } = await reach('WAITING_USER');
  expect(question).toMatchObject({ promptKey: 'appDiscovery.wait.appBlocked', inputFields: [] });
  expect(phone.taps).toEqual([]);
  const stop = { idempotencyKey: randomUUID(), preserveResults: false };
  expect(await controller.cancel(run, stop)).toMatchObject({ outcome: 'CANCELLED' });
});

test.each([
  ['a browser that a tap has led to', showing('article')],
  ['a question of the system', showing('harbours', 'permission')],
])('who skips %s gets the app back, and is not asked again', async (_, found) => {
  const { reach, answer, phone, run } = await site.exploreFrom(found);
  const { question } = await reach('WAITING_USER');
  const before = phone.commands.length;
  await answer(run, question?.interactionRef ?? '', 'SKIP');
  const end = await reach('FINISHED', 'WAITING_USER');
  expect(end).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
  const after = phone.commands.slice(before);
  expect(after.map(({ name }) => name)).toContain('activateApp');
  expect(after.map(({ element }) => element)).not.toContain('open_harbour_site');
});

test('a screen that its app protects is private, and who skips it goes on elsewhere', async () => {
  const { reach, answer, phone, run } = await site.exploreFrom(showing('more', 'points'));
  const { question } = await reach('WAITING_USER');
  expect(question?.promptKey).toBe('appDiscovery.wait.privacy');
  await answer(run, question?.interactionRef ?? '', 'SKIP');
  const end = await reach('FINISHED', 'WAITING_USER');
  expect(end).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
  expect(phone.taps.filter((id) => id === 'open_member_card')).toHaveLength(1);
});

test('an app that protects all its screens is not asked about for ever', async () => {
  const { reach, answer, phone, run } = await site.exploreFrom(showing('member_card'));
  phone.behave({ getScreenshot: { error: 'unable to capture screen' } });
  for (let skips = 0; skips < 2; skips += 1) {
    const { question } = await reach('WAITING_USER');
    await answer(run, question?.interactionRef ?? '', 'SKIP');
  }
  await reach('FINISHED');
});

const secret = 'Moon-over-Busan-7';
const signedIn = { isSignedIn: true, mayLocate: null, hasTrip: true, alerts: [] };
test.each<[string, Partial<PhoneState>, opened: string, untouched: string]>([
  ['something to pay for', showing(), 'tonight_0', 'pay'],
  ['something to delete', { ...showing('trips'), kept: signedIn }, 'trip_0', 'delete_trip'],
  ['a password', { ...showing('login'), typed: { login_password: secret } }, 'tab_tonight', 'login_button'],
  ['a photo', showing('decks'), 'open_photo', 'pay'],
  ['rows that have no names', showing('cabins'), '침대칸', 'pay'],
  ['a banner that changes by itself', { ...showing('more'), kept: signedIn }, 'more_news', 'logout'],
])(
  'a screen with %s is explored, but nothing dangerous is touched or told',
  async (_, found, opened, untouched) => {
    const { finish, phone, run } = await site.exploreFrom(found);
    expect(await finish()).toMatchObject({ phase: 'FINISHED', outcome: 'COMPLETED', errorCode: null });
    expect(phone.taps).toContain(opened);
    expect(phone.taps).not.toContain(untouched);
    const screens = site.control.records.observedScreens.where({ runId: run.runId }).all();
    expect(JSON.stringify(screens)).not.toMatch(new RegExp(`${secret}|결제|삭제|EditText`));
  },
);

test('a phone that takes too long over one look is looked at again before anybody is asked', async () => {
  const { reach, phone } = await site.exploreFrom(showing());
  phone.behave({ getPageSource: { lastsMs: 16_000 } });
  await vi.waitFor(() => expect(phone.commands.at(-1)?.name).toBe('getPageSource'));
  phone.behave({});
  const end = await reach('FINISHED', 'WAITING_USER');
  expect(end).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
});

test('a phone that was pulled out goes on once it is back', async () => {
  const { finish, reach, answer, phone, run, serial } = await site.exploreFrom(showing());
  await vi.waitFor(() => expect(phone.taps.length).toBeGreaterThan(0));
  const plugIn = site.unplug(serial);
  const { question } = await reach('WAITING_USER');
  await answer(run, question?.interactionRef ?? '', 'CONTINUE');
  const { question: next } = await reach('WAITING_USER');
  expect(next?.promptKey).toBe('appDiscovery.wait.deviceDisconnected');
  plugIn();
  await answer(run, next?.interactionRef ?? '', 'CONTINUE');
  expect(await finish()).toMatchObject({ phase: 'FINISHED', outcome: 'COMPLETED', errorCode: null });
});
