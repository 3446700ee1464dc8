/*
 * Renders the saved test case page from data placed in the query cache and checks how the designs
 * of a step are labelled and which path the back button asks for. Expected texts come from the
 * catalogs, so rewording a message does not break the test.
 */
import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../core/controls/widget-page.fixture.tsx';
import { snapshotQueryKey } from '../core/data/snapshots/snapshots.ts';
import { PageSession } from '../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../core/session/session-query-client.ts';
import { SnapshotTestCasePage } from './snapshot-test-case-page.tsx';

test('a saved test case marks designs outside its snapshot and leads back to where it is selected', async () => {
  const client = createSessionQueryClient();
  // The first design id has a reference below, the second has none and must show up as unavailable
  // and out of scope.
  const step = {
    id: 's',
    title: 'Pay',
    descriptionHTML: '',
    expectedResultHTML: '',
    designIds: ['d', 'gone'],
  };
  const references = [{ id: 'd', title: 'Basket', imageUrl: null, inScope: true }];
  // The space in the id makes the encoding visible in the last check: 'c 1' must become 'c%201'.
  const testCase = { id: 'c 1', title: 'Buy', steps: [step], designReferences: references };
  const facts = { caseNumber: 1, platform: [], labels: [] };
  const snapshot = { version: 3, title: 'Review', createdAt: '2026-01-02T03:04:05Z' };
  // The key must equal the one that the page's query uses, or the page would find no data.
  client.setQueryData([...snapshotQueryKey('p'), 'test-case', 'n', 'c 1'], {
    snapshot,
    testCase: { ...testCase, ...facts },
  });
  vi.stubGlobal('desktopBridge', {});
  const navigate = vi.fn();
  showWidgets(
    <PageSession client={client}>
      <SnapshotTestCasePage projectId="p" snapshotId="n" testCaseId="c 1" navigate={navigate} />
    </PageSession>,
  );
  // getByText throws unless exactly one element matches, so it is a check in itself.
  screen.getByText('Basket');
  const untitled = catalogs['snapshots.testCases.unavailableDesign'].ko;
  screen.getByText(`${untitled} (${catalogs['snapshots.testCases.outOfScope'].ko})`);
  fireEvent.click(screen.getByRole('button', { name: catalogs['common.back'].ko }));
  // Joining all recorded calls means that a second navigation would lengthen the string and fail
  // the test.
  expect(navigate.mock.calls.join()).toBe('/projects/p/snapshots/n?testCaseId=c%201');
});
