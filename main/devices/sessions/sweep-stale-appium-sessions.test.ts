/*
 * Runs the sweep against a scripted server whose answers are functions kept by route, so that a
 * test replaces just the answers it is about. `setUp` starts with one session of this application
 * on `phone-1`, which leaves the list once it is deleted. What counts is the use that the sweep
 * returns or the code it fails with, and in some tests also which routes it asked for.
 */
import { expect, test } from 'vitest';
import { refuse, startScriptedServer } from '../webdriver/scripted-server.fixture.ts';
import { sweepStaleAppiumSessions, UnlistedSessionsError } from './sweep-stale-appium-sessions.ts';

const phone = { platformName: 'Android', udid: 'phone-1' };
const own = { ...phone, 'vostrel:owner': 'vostrel-desktop' };
/**
 * The slash has to be encoded as `s%2F1` to stay within one segment of the request path.
 */
const stale = { id: 's/1', capabilities: own };
const { signal } = new AbortController();

async function setUp() {
  const server = await startScriptedServer();
  // Shared by the two answers below: the sweep lists twice, and its second list is empty only
  // because a DELETE came between.
  let listed: unknown = [stale];
  server.answers['GET /appium/sessions'] = () => listed;
  server.answers['GET /appium/capabilities'] = () => ({ capabilities: own });
  server.answers['DELETE '] = () => {
    listed = [];
  };
  return { ...server, sweep: () => sweepStaleAppiumSessions(server.origin, 'phone-1', 'android', signal) };
}

test('ends the sessions of the device alone, also when they end by themselves meanwhile', async () => {
  const { answers, routes, sweep } = await setUp();
  // One has another udid, the other the same udid on another platform. Either difference must keep
  // a session from counting as on this device, or the result would be `taken`.
  const others = [
    { id: 'a', capabilities: { platformName: 'Android', 'appium:udid': 'phone-2' } },
    { id: 'b', capabilities: { platformName: 'iOS', udid: 'phone-1' } },
  ];
  let listed = [...others, stale];
  answers['GET /appium/sessions'] = () => listed;
  answers['DELETE '] = (call, response) => {
    listed = others;
    return refuse(404, 'invalid session id')(call, response);
  };
  expect(await sweep()).toBe('free');
  expect(routes()).toEqual([
    'GET /appium/sessions',
    'GET /appium/capabilities',
    'DELETE ',
    'GET /appium/sessions',
  ]);
});

// Each row spoils one answer and keeps the rest of `setUp`. A DELETE answered with `null` leaves
// the list as it was, so the second look finds the session again. 101 entries exceed the 100 that
// the list's schema admits.
test.each([
  ['a session that stays', 'DELETE ', () => null, 'ACTION_UNKNOWN'],
  [
    'a session that changed hands',
    'GET /appium/capabilities',
    () => ({ capabilities: { ...own, udid: 'phone-2' } }),
    'VERSION_CONFLICT',
  ],
  ['a refused end', 'DELETE ', refuse(500, 'unknown error'), 'APPIUM_UNAVAILABLE'],
  ['a refused list', 'GET /appium/sessions', refuse(404, 'invalid session id'), 'APPIUM_UNAVAILABLE'],
  ['more sessions than can be', 'GET /appium/sessions', () => Array(101).fill(stale), 'APPIUM_UNAVAILABLE'],
  [
    'an own session on an unnamed device',
    'GET /appium/sessions',
    () => [{ id: 'a', capabilities: { ...own, udid: undefined } }],
    'APPIUM_UNAVAILABLE',
  ],
])('%s is no proof of a free device', async (_, route, answer, code) => {
  const { answers, sweep } = await setUp();
  answers[route] = answer;
  await expect(sweep()).rejects.toMatchObject({ code });
});

// Without the owner's mark the session is not this application's. With a udid it is known to hold
// this phone; without one it could be on any device.
test.each([
  ['taken', phone],
  ['unclear', { platformName: 'Android' }],
])("never ends another program's session, which leaves the device %s", async (use, capabilities) => {
  const { answers, routes, sweep } = await setUp();
  answers['GET /appium/sessions'] = () => [{ id: 's/1', capabilities }];
  expect(await sweep()).toBe(use);
  expect(routes()).not.toContain('DELETE ');
});

test('where the server tells of no session, those that were begun here are ended all the same', async () => {
  const { answers, client, routes, sweep } = await setUp();
  answers['GET /appium/sessions'] = refuse(500, 'unknown error');
  await client().startSession('com.shop', {}, { sessionStartTimeoutMs: 60_000 });
  // The first sweep ends the started session and forgets it, so the second has nothing left to
  // delete. Both still fail, as the refused list proves nothing.
  await expect(sweep()).rejects.toThrow(UnlistedSessionsError);
  await expect(sweep()).rejects.toThrow(UnlistedSessionsError);
  expect(routes().filter((route) => route === 'DELETE ')).toHaveLength(1);
});

test('asks nobody but this computer', async () => {
  const elsewhere = sweepStaleAppiumSessions('http://example.com', 'phone-1', 'android', signal);
  await expect(elsewhere).rejects.toMatchObject({ code: 'INPUT_INVALID' });
});
