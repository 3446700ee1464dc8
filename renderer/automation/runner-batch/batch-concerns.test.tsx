/*
 * Renders the concerns for a plan of three records and looks for the two messages with the exact
 * titles that belong in each.
 */
import { screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { BatchConcerns } from './batch-concerns.tsx';
import type { BatchPlanEntry } from './runner-batch-planner.ts';

test('names what keeps a batch from starting, and which chosen versions go on where the last test ended', () => {
  const entry = (title: string, startModes: string[]) => ({
    record: { id: title, testCaseId: title, testCase: { title } },
    versions: startModes.map((startMode) => ({ id: startMode, definition: { startMode } })),
  });
  const modes = ['CURRENT_STATE', 'CLEAN_START'];
  // 'Refund' has no version, so it is missing. 'Buy' is set to CLEAN_START and appears in neither
  // message, while 'Log in' keeps number 3 because the numbers count the whole plan.
  const plan = [entry('Buy', modes), entry('Refund', []), entry('Log in', modes)];
  showWidgets(
    <BatchConcerns
      plan={plan as unknown as BatchPlanEntry[]}
      versions={{ Buy: 'CLEAN_START', 'Log in': 'CURRENT_STATE' }}
    />,
  );
  // A string has to match the whole text, so a further title in the list would fail the test.
  const says = (key: 'withoutScenario' | 'presentState', titles: string) =>
    screen.getByText(catalogs[`runnerBatch.${key}`].ko.replace('{{titles}}', titles));
  expect(says('withoutScenario', '2. Refund')).toBeTruthy();
  expect(says('presentState', '3. Log in')).toBeTruthy();
});
