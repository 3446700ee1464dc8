/*
 * Feeds one notifier a series of states and records its effects in the order they happen, so that
 * the badge is seen to come before the notification. The badge effect throws after it has recorded
 * itself, which shows that a failing effect neither escapes `update` nor holds up the one after
 * it.
 */
import { expect, test, vi } from 'vitest';
import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import { DiscoveryAttentionNotifier } from './discovery-attention-notifier.ts';

function waiting(interactionRef: string, status = 'PENDING') {
  return { phase: 'WAITING_USER', runId: 'run', question: { interactionRef, status } } as DiscoveryState;
}

test('calls the user once for each question, and falls silent when it is answered', () => {
  const calls: string[] = [];
  const prepare = vi.fn();
  const notifier = new DiscoveryAttentionNotifier({
    prepare,
    badge: (on) => {
      calls.push(on ? 'badge' : 'no badge');
      throw new Error('this desktop has no badges');
    },
    notify: () => void calls.push('notify'),
  });
  const running = { phase: 'RUNNING', question: null } as DiscoveryState;

  notifier.update({ phase: 'IDLE', question: null } as DiscoveryState);
  expect(prepare).not.toHaveBeenCalled();
  // The second `waiting('a')` gives the same key, `run:a`, and so adds nothing to the list.
  for (const state of [running, waiting('a'), waiting('a')]) notifier.update(state);
  expect(calls).toEqual(['badge', 'notify']);
  notifier.update(waiting('b'));
  expect(calls.slice(2)).toEqual(['badge', 'notify']);
  for (const state of [waiting('b', 'ANSWERED'), running]) notifier.update(state);
  expect([calls.slice(4), prepare.mock.calls.length]).toEqual([['no badge'], 1]);
});
