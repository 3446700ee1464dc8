import { expect, test } from 'vitest';
import { codeOfFailure } from '../run/explored-run.fixture.ts';
import { ActionLoopGuard, type DeviceAction } from './action-guard.ts';
import { WaysOut } from './ways-out.ts';

const state = (name: string) => ({ fingerprint: name, stateFingerprint: name });
const tap = (elementRef: string): DeviceAction => ({ type: 'TAP', elementRef });
const down: DeviceAction = { type: 'SCROLL', elementRef: 'list', direction: 'DOWN' };
const up: DeviceAction = { type: 'SCROLL', elementRef: 'list', direction: 'UP' };
const wait: DeviceAction = { type: 'WAIT', waitMs: 250 };
const same = 'home';

type Step = [action: DeviceAction, leadsTo: string];
test.each<[string, Step[], refused: DeviceAction, allowed: DeviceAction]>([
  [
    'what did nothing twice',
    [
      [tap('a'), same],
      [tap('b'), 'other'],
      [tap('a'), same],
    ],
    tap('a'),
    tap('c'),
  ],
  [
    'what did nothing before, once nothing else does either',
    [
      [tap('a'), same],
      [tap('b'), same],
    ],
    tap('a'),
    tap('c'),
  ],
  ['a sixth scroll of a list without an end', [1, 2, 3, 4, 5].map((n) => [down, `${n}`]), down, up],
  ['a fourth wait in a row', [1, 2, 3].map((n) => [wait, `${n}`]), wait, tap('a')],
])('refuses %s, and nothing else', async (_, steps, refused, allowed) => {
  const guard = new ActionLoopGuard(new WaysOut());
  const keyOf = (action: DeviceAction) => ('elementRef' in action ? action.elementRef : null);
  for (const [action, next] of steps) {
    guard.begin(state(same), action, keyOf(action));
    expect(await codeOfFailure(() => guard.assertAllowed(state(same), allowed, keyOf(allowed)))).toBe(
      'ACTION_UNKNOWN',
    );
    guard.observed(state(next));
  }
  const judge = (action: DeviceAction) =>
    codeOfFailure(() => guard.assertAllowed(state(same), action, keyOf(action)));
  expect([await judge(refused), await judge(allowed)]).toEqual(['APP_BLOCKED', undefined]);
  guard.unknown();
  expect(await judge(allowed)).toBe('ACTION_UNKNOWN');
});
