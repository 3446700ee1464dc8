/*
 * Runs the action, session and asset journals of one run against real files in a folder. Opening a
 * journal again on the same folder and scope plays the part of a restart, because the new instance
 * has only the files to go by. The order of calls within a test matters, since each step builds on
 * the phase that the one before it has left on file. Expected failures are compared by their code,
 * and a refused call is often followed by a valid one, which shows that the refusal has changed
 * nothing.
 */
import { randomUUID } from 'node:crypto';
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ActionCommand } from '../../../shared/contracts/discovery/exploring/discovery-action.ts';
import { binding, codeOfFailure, openFolder, scope } from '../run/explored-run.fixture.ts';
import { openDiscoveryActionJournal } from './action-journal.ts';
import { openAssetJournals } from './asset-plan-journal.ts';
import { openNativeSessionJournal } from './native-session-journal.ts';

/**
 * The key names the action and the rest is its content, so `tap('done')` twice is a repetition,
 * while `tap('done', 'element_2')` claims a used key for another target.
 */
const tap = (actionKey: string, elementRef = 'element_1', executionEpoch = 1): ActionCommand => ({
  actionKey,
  observationRef: 'observation',
  expectedRunVersion: 5,
  executionEpoch,
  action: { type: 'TAP', elementRef },
});

test('an action whose outcome nobody knows keeps its epoch from going on, also after a crash', async () => {
  const { folder } = openFolder();
  const journal = openDiscoveryActionJournal(folder, scope);
  journal.plan(tap('done'));
  journal.mark('done', 'PLANNED', 'DISPATCHING');
  journal.mark('done', 'DISPATCHING', 'OBSERVED', 'after');
  // A known outcome is not enough: the epoch stays blocked until the service has acknowledged the
  // action as well.
  expect(await codeOfFailure(() => journal.assertRunnable(1))).toBe('ACTION_UNKNOWN');
  journal.acknowledge('done');
  journal.assertRunnable(1);
  journal.plan(tap('cut-off'));
  // Stops at DISPATCHING, as if the application had died after sending the tap and before noting
  // what came of it.
  journal.mark('cut-off', 'PLANNED', 'DISPATCHING');

  const next = openDiscoveryActionJournal(folder, scope);
  // The tap may or may not have reached the phone, so the reopened journal turns DISPATCHING into
  // UNKNOWN instead of offering it as PLANNED again.
  expect(next.plan(tap('cut-off')).phase).toBe('UNKNOWN');
  expect(next.plan(tap('done')).serverAcknowledged).toBe(true);
  expect(await codeOfFailure(() => next.assertRunnable(1))).toBe('ACTION_UNKNOWN');
  // The doubt holds for epoch 1 alone; a later epoch may act.
  next.assertRunnable(2);
  expect(await codeOfFailure(() => next.plan(tap('done', 'element_2')))).toBe('VERSION_CONFLICT');
  // The first journal no longer knows what its file says.
  expect(await codeOfFailure(() => journal.plan(tap('late')))).toBe('STORAGE_FAILED');
  // Even epoch 2, which the newer journal has just allowed, is refused here.
  expect(await codeOfFailure(() => journal.assertRunnable(2))).toBe('STORAGE_FAILED');
});

test('a run does no more actions than it may', async () => {
  const journal = openDiscoveryActionJournal(openFolder().folder, scope);
  for (let number = 1; number <= 150; number += 1) journal.plan(tap(`action-${number}`));
  expect(await codeOfFailure(() => journal.plan(tap('one-more')))).toBe('QUOTA_EXCEEDED');
  // A known key is answered from the journal and takes no further place, so it still works when
  // all 150 are used.
  expect(journal.plan(tap('action-150')).phase).toBe('PLANNED');
});

test('a session on the device is known before it exists and until it is gone', async () => {
  const { folder } = openFolder();
  const open = () => openNativeSessionJournal(folder, scope, binding);
  const { lifecycle } = open();
  lifecycle.assertAbsent();
  expect(await codeOfFailure(() => lifecycle.beforeCreate('another.app'))).toBe('FORBIDDEN');
  lifecycle.beforeCreate(binding.packageSnapshot);
  // CREATING is on file before there is an id, so a crash during the creation still leaves a trace
  // of a possible session.
  expect(open().read()).toMatchObject({ phase: 'CREATING', sessionId: null });
  expect(await codeOfFailure(() => lifecycle.beforeCreate(binding.packageSnapshot))).toBe('ACTION_UNKNOWN');
  lifecycle.created('session-1');
  expect(await codeOfFailure(() => lifecycle.beforeDelete('session-2'))).toBe('VERSION_CONFLICT');
  lifecycle.beforeDelete('session-1');
  // Repeating the call from a reopened journal is accepted, so a deletion that was cut off can be
  // taken up again.
  open().lifecycle.beforeDelete('session-1');
  lifecycle.deleted('session-1');
  lifecycle.assertAbsent();
  expect(open().read()).toMatchObject({ phase: 'ABSENT', sessionId: 'session-1' });

  // Leaves a second creation without its outcome, which only a confirmed forced stop brings back
  // to ABSENT. The id stays null, as 'session-1' belonged to the session before.
  lifecycle.beforeCreate(binding.packageSnapshot);
  const journal = open();
  const uncertain = journal.read();
  if (uncertain) journal.confirmForcedAutomationStop(uncertain);
  expect(journal.read()).toMatchObject({ phase: 'ABSENT', forcedAutomationStop: true, sessionId: null });

  // Same folder and scope but another device: the record is refused rather than taken for that
  // device's session.
  const other = openNativeSessionJournal(folder, scope, { ...binding, deviceKeySnapshot: 'other' });
  expect(await codeOfFailure(() => other.read())).toBe('STORAGE_FAILED');
});

test('results are planned and finished under names that stay the same', async () => {
  const { folder } = openFolder();
  const intended = {
    mode: 'MODEL',
    locale: 'ko',
    selectedModel: 'model',
    screensOnlyOnFailure: true,
  } as const;
  const selection = { expectedRunVersion: 16, executionEpoch: 3, ...intended };
  const journal = openAssetJournals(folder, scope);
  // The intent has to be reserved first, because the command refs that `prepare` hands out come
  // from it.
  expect(await codeOfFailure(() => journal.prepare(selection))).toBe('ACTION_UNKNOWN');
  const intent = journal.reserveIntent(intended);
  expect(journal.reserveIntent(intended)).toEqual(intent);
  expect(await codeOfFailure(() => journal.reserveIntent({ ...intended, locale: 'en' }))).toBe(
    'VERSION_CONFLICT',
  );
  const { planCommandRef, finishCommandRef } = journal.prepare(selection);
  expect({ planCommandRef, finishCommandRef }).toEqual({
    planCommandRef: intent.planCommandRef,
    finishCommandRef: intent.finishCommandRef,
  });
  // Once prepared, the plan is tied to run version 16, and the same choice at 17 counts as a
  // different one.
  expect(await codeOfFailure(() => journal.prepare({ ...selection, expectedRunVersion: 17 }))).toBe(
    'VERSION_CONFLICT',
  );

  const receipt = {
    projectId: scope.projectId,
    runId: scope.runId,
    planHash: 'a'.repeat(64),
    commandRef: finishCommandRef,
    originalRunVersion: 16,
    acceptedRunVersion: 17,
    originalExecutionEpoch: 3,
    executionEpoch: 4,
    status: 'COMPLETED',
    completionReason: 'EXPLORATION_COMPLETE',
    errorCode: null,
    eventSequence: 30,
    cleanupEventSequence: 31,
    deviceReleaseConfirmed: true,
    currentRunVersion: 17,
    currentExecutionEpoch: 4,
    currentStatus: 'COMPLETED',
    replayed: false,
  } as const;
  expect(await codeOfFailure(() => journal.recordCompletion({ ...receipt, commandRef: randomUUID() }))).toBe(
    'VERSION_CONFLICT',
  );
  journal.recordCompletion(receipt);
  // A replay is accepted but does not replace what is kept: the snapshot below still has
  // `replayed: false`.
  journal.recordCompletion({ ...receipt, replayed: true });
  expect(openAssetJournals(folder, scope).snapshot()?.receipt).toEqual(receipt);
  expect(
    await codeOfFailure(() => journal.recordCompletion({ ...receipt, eventSequence: 29 })),
  ).toBeDefined();
});

test('a file that cannot be read is in doubt for good', async () => {
  const { folder } = openFolder();
  openAssetJournals(folder, scope).reserveIntent({
    mode: 'MODEL',
    locale: 'ko',
    selectedModel: 'model',
    screensOnlyOnFailure: true,
  });
  const journal = openAssetJournals(folder, scope);
  const [file = ''] = readdirSync(folder.path).filter((name) => name.startsWith('discovery-asset-intent-'));
  // The damage is done after the journal was opened, so the failure has to show at the read
  // itself.
  writeFileSync(join(folder.path, file), 'x');
  expect(await codeOfFailure(() => journal.intentSnapshot())).toBe('STORAGE_FAILED');
});
