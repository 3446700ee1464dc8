/*
 * Checks which open fields completeChoice fills in. The table covers the device alone, including
 * the cases where it must stay as it is; the last test calls the function repeatedly until app,
 * version and device are all set.
 */
import { expect, test } from 'vitest';
import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { completeChoice } from './complete-choice.ts';
import { emptyChoice, type RunChoice } from './run-choice.ts';

const phone = { value: 'dev_1', deviceId: 'R58M' };
const tablet = { value: 'dev_2', deviceId: 'T100' };
/**
 * iOS comes first, so simply taking the first app would fail the last test.
 */
const apps = ['IOS', 'ANDROID'].map((platform) => ({ id: platform, platform }) as MobileApp);
/**
 * Gives v3, v2 and v1, of which v3 can't run; the newest runnable one is therefore v2.
 */
const versions = [false, true, true].map(
  (canRun, index) => ({ id: `v${3 - index}`, runEligibility: { canRun } }) as ScenarioVersion,
);
const choice = (more?: Partial<RunChoice>) => ({ ...emptyChoice('p1', 't1'), ...more });

test.for([
  ['the only device', choice(), [phone], {}, 'dev_1'],
  ['none of two', choice(), [phone, tablet], {}, ''],
  ['the one used last', choice(), [phone, tablet], { deviceKey: 'T100' }, 'dev_2'],
  ['no other than the one used last', choice(), [phone], { deviceKey: 'T100' }, ''],
  ['none while an emulator starts', choice({ deviceId: null }), [phone], {}, null],
  ['none in place of a chosen one', choice({ deviceId: 'dev_2' }), [phone], {}, 'dev_2'],
] as const)('chooses %s', ([, before, devices, wish, deviceId]) => {
  expect(completeChoice(before, { apps, versions, devices: [...devices] }, wish).deviceId).toBe(deviceId);
});

test('a test case that asked for a phone gets its app, the newest version that can run, and the phone', () => {
  const offers = { apps, versions, devices: [phone, tablet] };
  const wish = { deviceKey: 'T100', platform: 'ANDROID' } as const;
  let completed = choice();
  // Each call fills one field at most. The loop ends when the same object comes back, so
  // completeChoice must not answer with an equal copy.
  for (let next = completeChoice(completed, offers, wish); next !== completed; ) {
    completed = next;
    next = completeChoice(completed, offers, wish);
  }
  expect(completed).toMatchObject({ appId: 'ANDROID', versionId: 'v2', deviceId: 'dev_2' });
});
