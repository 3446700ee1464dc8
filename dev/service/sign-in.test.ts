/*
 * Checks over HTTP how a person signs in, how a token is renewed and ended, and what outlasts a
 * restart. The first two tests share one service that keeps its records in memory; the last starts
 * two of its own, one after the other, on the same folder. The second test moves the shared clock
 * ahead, which any test added after it on that service would notice.
 */
import { createHash, randomBytes } from 'node:crypto';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { removeFolder } from '../test/remove-folder.ts';
import { type Service, startService } from './service.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

/**
 * One path for three requests: GET tells whose session it is, POST renews it, DELETE ends it.
 */
const session = '/api/mobile-automation/auth/desktop-session';

/**
 * Without a body `JSON.stringify` gives undefined and fetch sends none, as a GET requires. Every
 * reply has to be JSON, refusals included, or this throws.
 */
async function send(method: string, path: string, token?: string, body?: unknown) {
  const headers = token ? { authorization: `Bearer ${token}` } : undefined;
  const response = await fetch(service.origin + path, { method, headers, body: JSON.stringify(body) });
  const reply = await response.json();
  return { status: response.status, data: reply.data, messageKey: reply.messageKey };
}

/** What the desktop and the browser do together up to the exchange. */
async function login(person: string) {
  const codeVerifier = randomBytes(32).toString('base64url');
  const state = randomBytes(24).toString('base64url');
  // Only the hash travels in the address. The verifier stays here until the exchange, where it
  // proves that the same side began the login.
  const challenge = createHash('sha256').update(codeVerifier).digest('base64url');
  const address = `${service.origin}/desktop-auth?code_challenge=${challenge}&state=${state}&callback_port=51234`;
  const page = await (await fetch(address)).text();
  // The links stand in markup, so `&amp;` has to become `&` again before they can be fetched.
  const links = [...page.matchAll(/href="([^"]+)"/g)].map(([, link = '']) => link.replaceAll('&amp;', '&'));
  const link = links.find((one) => one.includes(person)) ?? '';
  // Nothing in this test listens on port 51234, so the redirect is read instead of followed.
  const redirect = await fetch(service.origin + link, { redirect: 'manual' });
  const callback = new URL(redirect.headers.get('location') ?? '');
  expect(callback.origin + callback.pathname).toBe('http://127.0.0.1:51234/auth-callback');
  expect(callback.searchParams.get('state')).toBe(state);
  return { code: callback.searchParams.get('code'), codeVerifier, state, callbackPort: 51234 };
}

test('one click signs in, up to the list of projects', async () => {
  const exchange = await login('haruto');
  const path = '/api/mobile-automation/auth/desktop-exchange';
  // As long as a real verifier, since 32 bytes make 43 characters in base64url, so only its value
  // is wrong. The exchange after it shows that a failed attempt does not use up the code; the
  // third try shows that a successful one does.
  const wrong = await send('POST', path, undefined, { ...exchange, codeVerifier: 'a'.repeat(43) });
  expect(wrong.status).toBe(400);
  const { data } = await send('POST', path, undefined, exchange);
  expect(data.token).toMatch(/^vst_usr_[0-9a-f]{64}$/);
  expect(data.user.name).toBe('田中 陽斗');
  expect((await send('POST', path, undefined, exchange)).status).toBe(400);

  const projects = await send('GET', '/api/projects?page=1&size=20&search=', data.token);
  expect(projects.data.data.map((project: { id: string }) => project.id)).toEqual([
    'prj_dalmuri',
    'prj_harbour',
  ]);
});

test('a renewed token leaves the old one a minute; a signed-out one is dead', async () => {
  const { token } = service.control.signIn('emma');
  const renewed = await send('POST', session, token);
  expect((await send('GET', session, token)).data).toEqual({ user: { id: 'usr_emma' } });
  // One second past the minute, by the service's own clock, so the test need not wait.
  service.control.advance(61_000);
  expect((await send('GET', session, token)).status).toBe(401);

  await send('DELETE', session, renewed.data.token);
  expect(await send('GET', session, renewed.data.token)).toMatchObject({
    status: 401,
    messageKey: 'api.error.unauthorized',
  });
});

test('a service that starts again still knows its sessions and projects', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-service-test-'));
  const options = { database: join(folder, 'service.sqlite'), certificateFolder: folder };
  const first = await startService(options);
  const { token } = first.control.signIn('seoyeon');
  await first.control.as('seoyeon', 'PATCH', '/api/projects/prj_harbour', { title: 'Harbour' });
  await first.stop();

  // The sample only goes into a database without users, so `empty` changes nothing here. Had the
  // records been lost, the project and its new title would be missing.
  const second = await startService({ ...options, sample: 'empty' });
  const headers = { authorization: `Bearer ${token}` };
  const reply = await (await fetch(`${second.origin}/api/projects/prj_harbour`, { headers })).json();
  expect(reply.data.title).toBe('Harbour');
  expect(second.certificate).toEqual(first.certificate);
  await second.stop();
  removeFolder(folder);
});
