/*
 * Replays three closed runs against a stand-alone journal and control, where the service knows the
 * first run no more. The refusal has to surface, but only after the other two were delivered.
 */
import { expect, test } from 'vitest';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import type { WebRunOutbox } from '../journal/web-run-journal-file.ts';
import { RejectedRequestError } from '../service-client/rejected-request-error.ts';
import { replayOutboxes } from './replay-outboxes.ts';
import type { WebRunUserControl } from './web-run-user-control.ts';

test('a run whose events the service refuses for good keeps back no later one, and is still told of', async () => {
  const account = { serverUrl: 'https://one.example', userId: 'ada' };
  // Each run owes one event after sequence 0, so the reply of 1 just meets the lower bound of 0 +
  // 1.
  let outboxes = ['deleted', 'later', 'latest'].map((runId) => ({
    ...account,
    id: runId,
    runId,
    projectId: 'p1',
    localTargetId: 'here',
    binding: { sessionBinding: 'login', agentId: 'agent' },
    acknowledgedSequence: 0,
    pendingEvents: [{ sequence: 1 }],
  })) as unknown as WebRunOutbox[];
  const journal = {
    outboxes: () => outboxes,
    identity: () => ({ localTargetId: 'here', targetProof: '' }),
    // One acknowledgement settles a whole outbox here. The delivery loop then no longer finds it
    // and ends.
    acknowledgeOutbox: (id: string) => {
      outboxes = outboxes.filter((outbox) => outbox.id !== id);
    },
  };
  const control = {
    identity: account,
    recoveryIdentity: { sessionBinding: 'login' },
    signal: new AbortController().signal,
    dispose: () => {},
    replayEvents: async (runId: string) => {
      if (runId === 'deleted') throw new RejectedRequestError(404);
      return { runId, acknowledgedClientSequence: 1 };
    },
  } as unknown as WebRunUserControl;
  const credential = { ...account, agentId: 'agent', projectIds: ['p1'] } as unknown as ExecutionCredential;

  const replay = replayOutboxes({ journal, bindUser: () => control }, credential, control.signal);
  await expect(replay).rejects.toThrow(RejectedRequestError);
  // The refused run is not acknowledged, so its events stay for another attempt, while the two
  // behind it are gone.
  expect(outboxes.map(({ runId }) => runId)).toEqual(['deleted']);
});
