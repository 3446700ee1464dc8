/*
 * Runs the recovery notice against a scripted main process whose state stays as given until
 * recovery is called. A small wrapper reads that state through the real hook, so the reading, the
 * choice of message and the mutation are tested together.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { WebRunState } from '../../../../shared/contracts/web-runs/web-run-state.ts';
import { useNativeWebRunState } from '../../../core/data/web-runs/use-native-web-run-state.ts';
import { serve, showInSession } from '../../scenarios/scripted-service.fixture.tsx';
import { WebRunRecoveryNotice } from './web-run-recovery-notice.tsx';

const idle: WebRunState = {
  ...{ status: 'IDLE', projectId: 'p1', runId: null, errorCode: null, cleanupConfirmed: true },
};
const text = (key: MessageKey) => catalogs[key].ko;
const recovery = (name: string) => `webExecution.recovery.${name}` as MessageKey;

function Notice() {
  const { data, isError } = useNativeWebRunState('p1', true, true);
  return (
    <>
      <p>{data || isError ? 'read' : ''}</p>
      <WebRunRecoveryNotice projectId="p1" state={data} stateError={isError} enabled />
    </>
  );
}

/** Shows the notice over a main process that is in this state until it has recovered. */
function showNotice(left: Partial<WebRunState>, recover: () => unknown = () => idle) {
  // Shared by both handlers below: whatever recovery answers is also what later reads of the state
  // return.
  let state: unknown = { ...idle, ...left };
  serve(
    {},
    {
      getWebRunState: async () => state,
      recoverWebRun: async () => {
        state = recover();
        return state;
      },
    },
  );
  showInSession(<Notice />);
  // The word appears once the read has succeeded or failed. Without this wait, a case that expects
  // no notice could pass merely because the state was still loading.
  return screen.findByText('read');
}

// A running test hides the notice even with 3 events pending. The storage fault wins over the
// unconfirmed cleanup it comes with. The count of 2001 has no error code, so its failure message
// can only come from the state being refused when it is read.
test.for<[MessageKey | null, Partial<WebRunState>]>([
  [null, {}],
  [null, { status: 'RUNNING', pendingEventCount: 3 }],
  [recovery('deliveryPending'), { pendingEventCount: 3 }],
  [recovery('deliveryPending'), { undeliveredRunCount: 1 }],
  [recovery('cleanupRequired'), { status: 'RECOVERY_REQUIRED', cleanupConfirmed: false }],
  [recovery('originalSession'), { status: 'RECOVERY_REQUIRED', cleanupConfirmed: false, projectId: null }],
  [
    'webExecution.startFailure.storageOnPc',
    {
      ...{ status: 'RECOVERY_REQUIRED', cleanupConfirmed: false, projectId: null },
      errorCode: 'SECURE_STORAGE_UNAVAILABLE',
    },
  ],
  [recovery('failed'), { pendingEventCount: 2001 }],
])('says %s when this is left: %j', async ([message, left]) => {
  await showNotice(left);
  if (message) expect(screen.getByRole('status').textContent).toContain(text(message));
  else expect(screen.queryByRole('status')).toBeNull();
});

test('a recovery that fails can be tried again, and its success stays to be read', async () => {
  // The first answer has a status that the parse refuses, which makes the recovery fail; the
  // second is a good state.
  const answers = [{ status: 'UNKNOWN' }, idle];
  await showNotice({ pendingEventCount: 3 }, () => answers.shift());
  const button = () => screen.getByRole('button', { name: text('webExecution.recover') });
  fireEvent.click(button());
  await screen.findByText(text(recovery('failed')));
  fireEvent.click(button());
  await screen.findByText(text(recovery('ready')));
  await waitFor(() => expect(screen.queryByRole('button')).toBeNull());
  // The button that was pressed is gone, so the focus has to rest on the notice itself.
  expect(document.activeElement).toBe(screen.getByRole('status'));
});
