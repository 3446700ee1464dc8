import { expect, test } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';

const site = openExplorationSite();

/** What the sample app has that costs something or can't be taken back. */
const risky = ['pay', 'delete_trip', 'submit', 'login_button', 'allow'];

test('explores the app by itself and leaves designs and test cases behind', async () => {
  const { openEngine, phone } = await site.openComputer();
  const { records } = site.control;
  const before = [records.designs.where({}).count(), records.testCases.where({}).count()];
  const { start, finish } = openEngine();
  const { runId } = await start();
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null, runId });

  const [designs = 0, testCases = 0] = before;
  expect(records.designs.where({}).count()).toBeGreaterThan(designs + 10);
  expect(records.testCases.where({}).count()).toBeGreaterThan(testCases);
  expect(phone.taps.length).toBeGreaterThan(20);
  expect(phone.taps.filter((id) => risky.includes(id))).toEqual([]);
});
