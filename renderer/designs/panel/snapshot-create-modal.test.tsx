/*
 * Checks how the snapshot dialog repeats a save, through the real form, query client and API
 * client. Just the desktop bridge is replaced, by a stub that records each request body and
 * answers with a status that the test sets. Three saves run in order, two refused and one
 * accepted, and then the recorded keys are compared.
 */
import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import type { ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import type { WorkspaceRevision } from '../../core/data/version-tokens.ts';
import { PageSession } from '../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../core/session/session-query-client.ts';
import { configureApiClient } from '../../core/transport/api-client.ts';
import { desktopBridgeAdapter } from '../../core/transport/desktop-bridge-adapter.ts';
import { SnapshotCreateModal } from './snapshot-create-modal.tsx';

test('a refused save is repeated under its key, and under another one once its title has changed', async () => {
  const sent: { title: string; idempotencyKey: string; visibleDesignIds: string[] }[] = [];
  // A conflict at first, so the dialog stays open for the next try; it is read anew at each
  // request.
  let status = 409;
  const requestApi = async ({ body }: ApiProxyRequest) => {
    sent.push(body as (typeof sent)[number]);
    return { status, data: { code: status, data: { version: 2 } }, headers: {} };
  };
  // Has to be in place before the dialog sends anything, as the adapter's requests end up in this
  // stub.
  vi.stubGlobal('desktopBridge', { requestApi, cancelApiRequest: async () => {} });
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: () => {} });
  const onClose = vi.fn();
  showWidgets(
    <PageSession client={createSessionQueryClient()}>
      <SnapshotCreateModal
        projectId="p"
        filter={{ tagIds: ['t'] }}
        visibleDesignIds={['b', 'a']}
        expectedDesignImages={[]}
        workspaceRevision={'r1' as WorkspaceRevision}
        isScopeKnown
        opened
        onClose={onClose}
      />
    </PageSession>,
  );
  const title = screen.getByPlaceholderText(catalogs['snapshots.create.namePlaceholder'].ko);
  // Waits for the button first, since it is disabled while the save before is still running, and a
  // click would then do nothing. It returns once one more request has been recorded, which may be
  // before the answer has been handled.
  const save = async (text: string) => {
    const count = sent.length;
    const button = screen.getByRole('button', { name: catalogs['snapshots.create.submit'].ko });
    await vi.waitFor(() => expect(button).toHaveProperty('disabled', false));
    fireEvent.change(title, { target: { value: text } });
    fireEvent.click(button);
    await vi.waitFor(() => expect(sent).toHaveLength(count + 1));
  };
  await save('Review');
  // The spaces are trimmed, so this is the same title and has to go out under the same key.
  await save(' Review ');
  status = 200;
  await save('Review 2');
  // Called once in three saves, so the two refused ones have left the dialog open.
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
  const [first, second, third] = sent;
  // The ids went in as `b`, `a` and are sent sorted.
  expect(first?.visibleDesignIds.join()).toBe('a,b');
  expect(second?.idempotencyKey).toBe(first?.idempotencyKey);
  expect(third?.idempotencyKey).not.toBe(first?.idempotencyKey);
});
