/*
 * Checks the outbox notice while the browser reports that it is offline and the desktop bridge is
 * a stub. Each test gives showStatus the account's counts, and showStatus renders the component
 * inside a page session. It returns the stubbed bridge method, so that a test can wait until the
 * summary has been read.
 */
import { screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { PageSession } from '../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../core/session/session-query-client.ts';
import { LocalOutboxStatus } from './local-outbox-status.tsx';

const scope = { userId: 'u1', serverUrl: 'https://qa.example' };
const none = {
  ...{ pendingEvents: 0, pendingArtifacts: 0, retryingEvents: 0, retryingArtifacts: 0 },
  ...{ quarantinedEvents: 0, quarantinedArtifacts: 0, oldestPendingAt: null },
};

/** Shows what an offline computer keeps for its account. */
function showStatus(account: object) {
  // The property has only a getter, so the getter is what gets mocked, and this comes before the
  // first render reads it.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const reply = { status: 'ready', scope, selection: null, account, run: null, reasons: [] };
  const getLocalOutboxSummary = vi.fn(async () => ({ ...reply, checkedAt: '2026-12-23T10:00:00.000Z' }));
  vi.stubGlobal('desktopBridge', { getLocalOutboxSummary });
  showWidgets(
    <PageSession client={createSessionQueryClient()}>
      <LocalOutboxStatus projectId="p1" runId="" enabled />
    </PageSession>,
  );
  return getLocalOutboxSummary;
}

test('tells apart what waits, what is being sent and what is held back', async () => {
  // Pending totals include the other two kinds: 6 + 2 pending, less 1 retrying and 2 quarantined,
  // leaves the 5 expected as waiting.
  showStatus({ ...none, pendingEvents: 6, pendingArtifacts: 2, retryingEvents: 1, quarantinedArtifacts: 2 });
  await screen.findByText(catalogs['localOutbox.waiting'].ko.replace('{{count}}', '5'));
  await screen.findByText(catalogs['localOutbox.retrying'].ko.replace('{{count}}', '1'));
  await screen.findByText(catalogs['localOutbox.quarantined'].ko.replace('{{count}}', '2'));
});

test('says nothing when nothing waits', async () => {
  const read = showStatus(none);
  // Before the reply arrives the notice is absent in any case, so the check would pass without
  // having tested anything.
  await vi.waitFor(() => expect(read).toHaveResolved());
  expect(screen.queryByRole('status')).toBeNull();
});
