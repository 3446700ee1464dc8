/*
 * Checks who gets an answer from a registered handler, with `comesFromPage` as the real test of
 * the sender and a map in place of the registry. Refused requests must also leave the handler
 * uncalled, not just fail.
 */
import { expect, test, vi } from 'vitest';
import { comesFromPage, type RequestOrigin } from '../windows/sender-check.ts';
import { handleTrusted } from './handle-trusted.ts';

const address = 'file:///app/renderer/index.html';
const mainFrame = { url: address };
const page = { mainFrame };
/**
 * Has the same address as the main page but is another object, so the address alone must not be
 * enough.
 */
const consentPage = { mainFrame: { url: address } };

test.each([
  ['its main frame', { sender: page, senderFrame: mainFrame }, page, true],
  ['a sub-frame', { sender: page, senderFrame: { url: address } }, page, false],
  ['a frame that is gone', { sender: page, senderFrame: null }, page, false],
  ['another window', { sender: consentPage, senderFrame: consentPage.mainFrame }, page, false],
  ['a window that is gone', { sender: page, senderFrame: mainFrame }, undefined, false],
])('answers the main page only: a request from %s', async (_origin, origin, expected, isAnswered) => {
  const listeners = new Map<string, (event: RequestOrigin, argument: unknown) => unknown>();
  const answer = vi.fn(() => ({ message: 'pong', timestamp: 1 }));
  handleTrusted(
    { handle: (channel, listener) => void listeners.set(channel, listener) },
    (event) => comesFromPage(event, expected, address),
    { 'app:ping': answer },
  );
  const reply = listeners.get('app:ping')?.(origin, undefined);
  // The registered listener is `async`, so a refusal arrives as a rejection and not as a direct
  // throw.
  if (isAnswered) await expect(reply).resolves.toEqual({ message: 'pong', timestamp: 1 });
  else await expect(reply).rejects.toThrow('Untrusted desktop IPC sender');
  expect(answer).toHaveBeenCalledTimes(isAnswered ? 1 : 0);
});

test('stops trusting the main page once it shows another address', () => {
  // Sender and frame both match here; only the fragment at the end differs, and that is enough to
  // refuse.
  const frame = { url: `${address}#elsewhere` };
  const moved = { mainFrame: frame };
  expect(comesFromPage({ sender: moved, senderFrame: frame }, moved, address)).toBe(false);
});
