import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type {
  RecordedAttempt,
  RecordedRun,
} from '../../../core/data/scenario-authoring/scenario-run-history.ts';
import { refused, serve, showInSession } from '../scripted-service.fixture.tsx';
import { VersionValidationPanel } from './version-validation-panel.tsx';

const text = (key: MessageKey) => catalogs[key].ko;
const press = async (key: MessageKey) =>
  fireEvent.click(await screen.findByRole('button', { name: new RegExp(`^${text(key)}(:|$)`) }));
const confirmation = () => screen.findByRole<HTMLInputElement>('checkbox');
const path = '/api/mobile-automation/scenarios/v1';

const attempt: RecordedAttempt = {
  id: 'a1',
  attemptNumber: 1,
  status: 'COMPLETED',
  verdict: 'FAILED',
  sessionCleanupConfirmed: true,
};
const run: RecordedRun = {
  id: 'r1',
  createdAt: '2026-05-04T10:00:00Z',
  purpose: 'VALIDATION',
  status: 'COMPLETED',
  definitionMatches: true,
  attemptsHaveMore: false,
  attempts: [attempt],
};
const eligibility = {
  canRepeat: false,
  reviewId: 'review-0',
  selectionRevision: 4,
  reason: 'OTHER_VERSION_SELECTED',
};

function openPanel({ history = {}, ...given }: { run?: RecordedRun; history?: object } = {}) {
  const proof = vi.fn<() => unknown>(() => ({
    scenarioVersionId: 'v1',
    attemptId: 'a1',
    selectionRevision: 4,
    reviewHash: 'first',
    versionNumber: 2,
    attemptVerdict: 'FAILED',
    assertionCount: 3,
    blockedCount: 1,
  }));
  const select = vi.fn<(body: unknown) => unknown>(() => ({ selected: true }));
  const inherit = vi.fn<(body: unknown) => unknown>();
  const hash = 'c'.repeat(64);
  const state = {
    history: {
      versionNumber: 2,
      sourceCurrent: true,
      definitionValid: true,
      hasMore: false,
      runs: [given.run ?? run],
      ...history,
    },
    repeatEligibility: eligibility,
  };
  serve({
    [`GET ${path}/validation`]: () => state,
    [`GET ${path}/validation?attemptId`]: proof,
    [`POST ${path}/validation`]: select,
    [`GET ${path}/validation-inheritance`]: () => ({
      reviewHash: hash,
      selectionRevision: 4,
      sourceReviewId: 'review-0',
      sourceScenarioVersionId: 'v0',
      sourceVersionNumber: 1,
      scenarioVersionId: 'v1',
      versionNumber: 2,
      runId: 'r0',
      attemptId: 'a0',
      attemptVerdict: 'PASSED',
      deviceId: 'd1',
      baselineBuildFingerprint: hash,
      executionHash: hash,
      sourceExecutionHash: hash,
      sourceHash: hash,
      definitionHash: hash,
    }),
    [`POST ${path}/validation-inheritance`]: inherit,
  });
  showInSession(<VersionValidationPanel projectId="p1" versionId="v1" enabled />);
  return { proof, select, inherit };
}

test.each([
  ['a single step', { trialStepId: 's1' }, {}],
  ['a routine run', { purpose: 'REGRESSION' }, {}],
  ['another definition', { definitionMatches: false }, {}],
  ['a run that goes on', { status: 'RUNNING' }, {}],
  ['an attempt that broke off', {}, { status: 'TIMED_OUT' }],
  ['a blocked attempt', {}, { verdict: 'BLOCKED' }],
  ['a device that may still be held', {}, { sessionCleanupConfirmed: false }],
])('%s says nothing of a version', async (_, ofRun, ofAttempt) => {
  openPanel({ run: { ...run, ...ofRun, attempts: [{ ...attempt, ...ofAttempt }] } });
  await screen.findByText(text('scenarioValidation.notSelected'));
  expect(
    screen.queryByRole('button', { name: new RegExp(`^${text('scenarioValidation.review')}:`) }),
  ).toBeNull();
});

test('the word of a user counts for the proof that was on screen, and once', async () => {
  const { proof, select } = openPanel();
  await press('scenarioValidation.review');
  fireEvent.click(await confirmation());
  proof.mockReturnValueOnce({ ...(proof() as object), reviewHash: 'second' });
  await press('scenarioValidation.refreshProof');
  await waitFor(async () => expect((await confirmation()).checked).toBe(false));
  await press('scenarioValidation.save');
  await screen.findByText(text('scenarioValidation.required'));
  expect(select).not.toHaveBeenCalled();

  select.mockReturnValueOnce(refused(409));
  fireEvent.click(await confirmation());
  await press('scenarioValidation.save');
  await screen.findByText(text('api.error.default'));
  expect((await confirmation()).checked).toBe(false);
  fireEvent.click(await confirmation());
  await press('scenarioValidation.save');
  await screen.findByText(text('scenarioValidation.saved'));
  expect(select).toHaveBeenLastCalledWith({
    projectId: 'p1',
    attemptId: 'a1',
    expectedSelectionRevision: 4,
    reviewHash: 'second',
    confirmedIntent: true,
  });
});

test('an earlier review is taken over only by a reply for this version', async () => {
  const { inherit } = openPanel();
  const selection = { inheritanceId: 'i1', selectionRevision: 5, selected: false, replayed: true };
  inherit.mockReturnValueOnce({ ...selection, scenarioVersionId: 'v9' });
  await press('scenarioInheritance.open');
  fireEvent.click(await confirmation());
  await press('scenarioInheritance.save');
  await screen.findByText(text('scenarioValidation.stale'));
  await press('scenarioValidation.refreshProof');
  inherit.mockReturnValueOnce({ ...selection, scenarioVersionId: 'v1' });
  await waitFor(async () => expect((await confirmation()).disabled).toBe(false));
  fireEvent.click(await confirmation());
  await press('scenarioInheritance.save');
  await screen.findByText(text('scenarioValidation.replayed'));
});

test('a changed test case takes the reviews of its scenario with it', async () => {
  openPanel({ history: { sourceCurrent: false } });
  const review = await screen.findByRole('button', {
    name: new RegExp(`^${text('scenarioValidation.review')}:`),
  });
  expect(review).toHaveProperty('disabled', true);
  expect(screen.queryByRole('button', { name: text('scenarioInheritance.open') })).toBeNull();
});
