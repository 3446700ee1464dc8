/*
 * Runs the owner journal against real files in a temporary folder, from the first write of a start
 * to its clean-up. The tests check which steps are refused and with which code, which files
 * remain, and that a repeated request yields the same command. Exploration and waiting recovery
 * follow one pattern: a command is prepared, the reply is recorded, and then it is adopted. The
 * last test damages the file and locks the keychain to show when the journal can be used again.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ExplorationResumeReceipt } from '../../../shared/contracts/discovery/discovery-resume.ts';
import { openSecureStore } from '../../core/storage/secure-json-store.ts';
import { codeOfFailure, openFolder, owner, runId, scope, selection } from '../run/explored-run.fixture.ts';
import { openDiscoveryActionJournal } from './action-journal.ts';
import { openDiscoveryOwnerJournal } from './owner-journal.ts';

/**
 * Brings a run to the point where recovery and clean-up are possible: recordRun needs a requested
 * start, and markRequested needs one in preparation. The hash of 64 hex digits is cut from the
 * file names, so that the tests can name files without computing it.
 */
function openRun() {
  const temporary = openFolder();
  const journal = openDiscoveryOwnerJournal(temporary.folder);
  journal.begin(owner, selection, 'start-1');
  journal.markRequested();
  journal.recordRun(runId);
  const files = () => readdirSync(temporary.folder.path).map((name) => name.replace(/-[0-9a-f]{64}/, ''));
  return { ...temporary, journal, files };
}

test('a start is known before anything of it leaves the computer', async () => {
  const { folder } = openFolder();
  const journal = openDiscoveryOwnerJournal(folder);
  journal.begin(owner, selection, 'start-1');
  // The start is still PREPARING, so no run can belong to it yet.
  expect(await codeOfFailure(() => journal.recordRun(runId))).toBe('VERSION_CONFLICT');
  journal.abandonPreparation();
  journal.begin(owner, selection, 'start-2');
  journal.markRequested();
  // Once the start is requested a run may exist, so it can no longer be given up as if nothing had
  // been sent.
  expect(await codeOfFailure(() => journal.abandonPreparation())).toBe('VERSION_CONFLICT');
  journal.recordRun(runId);
  // Recording the same run twice is accepted, while another run id for the same start is not.
  journal.recordRun(runId);
  expect(await codeOfFailure(() => journal.recordRun('run2'))).toBe('VERSION_CONFLICT');
  // A second journal on the same folder shows that the state comes from the file and not from
  // memory.
  expect(openDiscoveryOwnerJournal(folder).read()).toMatchObject({ startKey: 'start-2', runId });
});

test('a new start keeps a copy of the run that it displaces, but of no other', () => {
  const { journal, files } = openRun();
  // The run of start-1 is not cleaned up, so it is archived here. Start-2 is abandoned before
  // start-3 begins and leaves no copy. A copy of it would show up as a second interrupted file,
  // because the name depends on the start key.
  journal.begin(owner, selection, 'start-2');
  journal.abandonPreparation();
  journal.begin(owner, selection, 'start-3');
  expect(files().toSorted()).toEqual(['discovery-interrupted.enc', 'discovery-owner.enc']);
});

test('what is kept of a run goes once its clean-up is confirmed', () => {
  const { journal, folder, files } = openRun();
  openDiscoveryActionJournal(folder, scope).plan({
    actionKey: 'a',
    observationRef: 'o',
    expectedRunVersion: 5,
    executionEpoch: 1,
    action: { type: 'BACK' },
  });
  expect(files()).toContain('discovery-actions.enc');
  // Nothing is removed before the clean-up is confirmed, so the action file survives this call.
  expect(journal.retryCleanup()).toBe(false);
  journal.confirmCleanup(runId);
  // Confirming again is allowed and repeats the removal. The owner record itself stays, as it is
  // what says that the run is cleaned up.
  journal.confirmCleanup(runId);
  expect(files()).toEqual(['discovery-owner.enc']);
});

/**
 * A receipt for a run that has not moved since the command was accepted. With the defaults,
 * version 6 becomes 7 and epoch 1 becomes 2, both as accepted and as current position.
 */
const resumed = (commandRef: string, version = 6, epoch = 1): ExplorationResumeReceipt => ({
  runId,
  projectId: selection.projectId,
  commandRef,
  originalRunVersion: version,
  originalExecutionEpoch: epoch,
  acceptedRunVersion: version + 1,
  executionEpoch: epoch + 1,
  activeMs: 1000,
  remainingActiveMs: 2000,
  status: 'PREPARING',
  currentRunVersion: version + 1,
  currentExecutionEpoch: epoch + 1,
  currentStatus: 'PREPARING',
  replayed: false,
});

test('an exploration is taken up again by one command, until the run has moved on', async () => {
  const { journal } = openRun();
  const fence = { expectedRunVersion: 6, executionEpoch: 1 };
  const { commandRef } = journal.prepareExplorationRecovery(runId, fence);
  // The position is the same, so the stored command is returned and no new reference is drawn.
  expect(journal.prepareExplorationRecovery(runId, fence).commandRef).toBe(commandRef);
  // The position that the reply will bring. It is refused here, as no reply to the first command
  // has been noted.
  const later = { expectedRunVersion: 7, executionEpoch: 2 };
  expect(await codeOfFailure(() => journal.prepareExplorationRecovery(runId, later))).toBe(
    'VERSION_CONFLICT',
  );

  const receipt = resumed(commandRef);
  // The same command answered later: it was accepted at version 7, but the run now stands at
  // version 9.
  const movedOn = { ...receipt, currentRunVersion: 9, currentStatus: 'EXPLORING', replayed: true } as const;
  journal.recordExplorationRecoveryReceipt(runId, receipt);
  expect(journal.adoptExplorationRecovery(runId, receipt)).toEqual(later);
  expect(await codeOfFailure(() => journal.adoptExplorationRecovery(runId, movedOn))).toBe(
    'VERSION_CONFLICT',
  );
  // This receipt was accepted before, but it reports version 7 after one with version 9 has been
  // handed in.
  expect(await codeOfFailure(() => journal.recordExplorationRecoveryReceipt(runId, receipt))).toBe(
    'VERSION_CONFLICT',
  );
  // From version 9 a new command is due. The previous one is kept as its predecessor.
  const next = journal.prepareExplorationRecovery(runId, { expectedRunVersion: 9, executionEpoch: 2 });
  expect(next.commandRef).not.toBe(commandRef);
  expect(journal.read()?.explorationRecovery?.predecessor?.request.commandRef).toBe(commandRef);
});

const interactionRef = '7a1f5f0e-58f7-4f27-8a40-4e2a2f7f6a01';
/**
 * The answer is given at version 10 in epoch 2, to version 1 of the interaction. The reply made by
 * resolved has to continue these numbers.
 */
const choice = {
  executionEpoch: 2,
  interactionRef,
  answer: { expectedRunVersion: 10, interactionVersion: 1, action: 'CONTINUE', answer: null },
} as const;

/**
 * The service's reply to that choice: the run goes from version 10 to 11 and from epoch 2 to 3,
 * and the interaction from version 1 to 2.
 */
function resolved(commandRef: string) {
  const at = '2026-12-23T10:00:00.000Z';
  const current = { currentRunVersion: 11, currentExecutionEpoch: 3, currentStatus: 'PREPARING' } as const;
  return {
    projectId: selection.projectId,
    runId,
    commandRef,
    resolution: {
      serverTime: at,
      interaction: {
        interactionRef,
        executionEpoch: 2,
        version: 2,
        status: 'ANSWERED',
        category: 'LOGIN',
        prompt: 'Sign in',
        promptKey: null,
        deadlineAt: at,
      },
      outcome: 'ANSWERED',
      action: 'CONTINUE',
      status: 'PREPARING',
      originalRunVersion: 10,
      acceptedRunVersion: 11,
      executionEpoch: 3,
      ...current,
      replayed: false,
    },
  };
}

test('an answer after a restart goes out once, and another one only when it is settled', async () => {
  const { journal } = openRun();
  // Refused before the journal is read or written, so the valid choice below still finds no
  // earlier answer.
  const privateAnswer = { ...choice, answer: { ...choice.answer, answer: 'It is 123456' } };
  expect(await codeOfFailure(() => journal.prepareWaitingRecovery(runId, privateAnswer))).toBe(
    'PRIVACY_BLOCKED',
  );
  const { commandRef } = journal.prepareWaitingRecovery(runId, choice);
  expect(journal.prepareWaitingRecovery(runId, choice).commandRef).toBe(commandRef);
  // The same interaction with another action is not a repetition, and the first answer has not
  // been adopted yet.
  const other = { ...choice, answer: { ...choice.answer, action: 'SKIP' } } as const;
  expect(await codeOfFailure(() => journal.prepareWaitingRecovery(runId, other))).toBe('VERSION_CONFLICT');

  const reply = resolved(commandRef);
  journal.recordWaitingRecoveryReceipt(runId, reply);
  expect(journal.adoptWaitingRecovery(runId, reply)).toEqual({
    expectedRunVersion: 11,
    executionEpoch: 3,
    status: 'PREPARING',
  });
  // Differs from the accepted reply in its outcome alone, while the interaction still says
  // ANSWERED. It is refused as a malformed reply, not as a conflict.
  const cancelled = { ...reply, resolution: { ...reply.resolution, outcome: 'CANCELLED' } };
  expect(await codeOfFailure(() => journal.recordWaitingRecoveryReceipt(runId, cancelled))).toBe(
    'PROTOCOL_UNSUPPORTED',
  );
  // Confirming the clean-up drops the waiting recovery from the owner record, and with it the
  // answer.
  journal.confirmCleanup(runId);
  expect(journal.read()?.waitingRecovery).toBeUndefined();
});

test('a journal in doubt refuses everything until it begins anew, which a locked keychain prevents', async () => {
  const { folder, keychain, journal } = openRun();
  const file = join(folder.path, 'discovery-owner.enc');
  writeFileSync(file, 'x');
  expect(await codeOfFailure(() => journal.read())).toBe('STORAGE_FAILED');
  // The failed read has put the journal in doubt. Clean-up reports this as false and doesn't
  // throw.
  expect(journal.retryCleanup()).toBe(false);
  keychain.isUnlocked = false;
  // With the keychain locked, renew returns at once. The file must still be there afterwards, as a
  // sound record would look just as unreadable.
  journal.renew();
  expect(openSecureStore(folder, 'discovery-owner.enc').hasValue()).toBe(true);
  keychain.isUnlocked = true;
  // Now the content can be tried and fails, so the file is cleared and the journal is empty and
  // usable again.
  journal.renew();
  expect(journal.read()).toBeNull();
  journal.begin(owner, selection, 'start-2');
});
