import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type {
  WebRecordStatusSnapshot,
  WebRunReviewView,
} from '../../../core/data/web-runs/web-review-records.ts';
import { lost, refused, serve, showInSession } from '../../scenarios/scripted-service.fixture.tsx';
import { WebRunReviewPanel } from './web-run-review-panel.tsx';

const text = (key: MessageKey) => catalogs[key].ko;
const hash = (letter: string) => letter.repeat(64);
const at = '2026-01-01T00:00:00Z';
const path = '/api/projects/p1/automation-runs/r1';
const reviewing = `POST ${path}/review`;
const applying = `POST ${path}/apply-result`;

const recordBefore: WebRecordStatusSnapshot = {
  ...{ status: 'PENDING', statusVersion: 4 },
  steps: [{ id: 'sr1', testCaseStepId: 's1', status: 'READY', statusVersion: 2 }],
};

const view: WebRunReviewView = {
  run: {
    ...{
      schemaVersion: 1,
      id: 'r1',
      projectId: 'p1',
      scriptId: 'sc1',
      status: 'COMPLETED',
      verdict: 'PASSED',
    },
    ...{ version: 5, inputHash: hash('a'), resultCommentId: null, reviewStatus: 'PENDING', reviewVersion: 0 },
    ...{ createdAt: at, completedAt: at },
  },
  ...{ report: null, reportHash: hash('b'), reviewStatus: 'PENDING', reviewVersion: 0 },
  ...{ canReview: true, canApply: false, blockingReason: 'REVIEW_REQUIRED', previewHash: null },
  record: { id: 'rec1', snapshot: recordBefore },
  proposals: [
    { sourceStepId: 's1', title: 'Log in', expectedResultHTML: null, status: 'PASSED' },
    { sourceStepId: 's2', title: null, expectedResultHTML: null, status: null },
  ],
  ...{ decisions: [], nextBeforeReviewVersion: null, application: null },
};
const decision = {
  ...{ id: 'd1', version: 1, status: 'APPROVED', reportHash: hash('b'), actor: null, comment: null },
  createdAt: at,
};
const approved = { ...view, reviewStatus: 'APPROVED', reviewVersion: 1, decisions: [decision] } as const;
const applicable = { ...approved, canApply: true, previewHash: hash('c'), blockingReason: null };

/** Shows the review of a run; each command gets the next answer. */
async function showReview(first: object, commands: Record<string, unknown[]>) {
  const state: { view: unknown } = { view: first };
  const answers = Object.entries(commands).map(([route, replies]) => [route, () => replies.shift()]);
  const service = serve({ [`GET ${path}/review`]: () => state.view, ...Object.fromEntries(answers) });
  showInSession(<WebRunReviewPanel projectId="p1" runId="r1" enabled isCleanedUp />);
  await screen.findByText(text('webReview.preview'));
  return { state, service };
}

const button = (key: MessageKey) => screen.findByRole<HTMLButtonElement>('button', { name: text(key) });
const comment = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: text('webReview.comment') });

async function press(name: string | RegExp) {
  const found = () => screen.getByRole<HTMLButtonElement>('button', { name });
  await waitFor(() => expect(found().disabled).toBe(false));
  fireEvent.click(found());
  fireEvent.click(found());
}

test('a decision whose answer is lost is sent again as it was', async () => {
  const { state, service } = await showReview(view, { [reviewing]: [lost, { decision, replayed: true }] });
  fireEvent.change(comment(), { target: { value: ' Seen it ' } });
  await press(text('webReview.save'));
  await screen.findByText(text('webReview.uncertain'));
  state.view = approved;
  await press(text('webReview.retry'));
  await waitFor(() => expect(comment().value).toBe(''));
  const [first, ...others] = service.bodiesOf(reviewing);
  expect(first).toMatchObject({ status: 'APPROVED', comment: 'Seen it', expectedReportHash: hash('b') });
  expect(others).toEqual([first]);
});

test('a reason added to a rejection leaves it a rejection, also after a failed reading', async () => {
  const rejected = { ...view, reviewStatus: 'REJECTED', reviewVersion: 1 };
  const { state, service } = await showReview(rejected, { [reviewing]: [{ decision, replayed: false }] });
  const shown = () => screen.getByRole<HTMLInputElement>('combobox').value;
  await waitFor(() => expect(shown()).toBe(text('webReview.status.REJECTED')));
  fireEvent.change(comment(), { target: { value: 'The price is wrong' } });
  state.view = lost;
  await press(text('webExecution.refresh'));
  await screen.findByText(text('webReview.loadError'));
  expect(comment().value).toBe('The price is wrong');
  await press(text('webReview.save'));
  await waitFor(() => expect(comment().value).toBe(''));
  expect(shown()).toBe(text('webReview.status.REJECTED'));
  expect(service.bodiesOf(reviewing)).toMatchObject([{ status: 'REJECTED', comment: 'The price is wrong' }]);
});

test('a refused decision keeps what was typed for the review as it is now', async () => {
  const { state } = await showReview(view, { [reviewing]: [refused(409)] });
  fireEvent.change(comment(), { target: { value: 'Seen it' } });
  await press(text('webReview.save'));
  await screen.findByText(text('webReview.conflict'));
  expect((await button('webReview.save')).disabled).toBe(true);
  expect(screen.queryByText(text('webReview.uncertain'))).toBeNull();
  state.view = { ...view, reportHash: hash('d') };
  await press(text('webExecution.refresh'));
  await waitFor(() => expect(screen.queryByText(text('webReview.conflict'))).toBeNull());
  expect(comment().value).toBe('Seen it');
});

test('the results of chosen steps are applied once, with what the user saw', async () => {
  const application = {
    ...{ id: 'ap1', runId: 'r1', recordId: 'rec1', reviewId: 'd1', reviewVersion: 1, actor: null },
    ...{ selectedStepIds: ['s1'], before: recordBefore, createdAt: at },
    after: { ...recordBefore, status: 'SUCCESS' },
  };
  const { state, service } = await showReview(applicable, { [applying]: [{ application, replayed: false }] });
  const [first, second] = screen.getAllByRole<HTMLInputElement>('checkbox');
  await waitFor(() => expect(first?.disabled).toBe(false));
  expect(second?.disabled).toBe(true);
  fireEvent.click(screen.getByRole('checkbox', { name: 'Log in' }));
  await screen.findByText(
    new RegExp(`^${text('webReview.aggregate')}.*${text('webReview.record.SUCCESS')}$`),
  );
  state.view = { ...applicable, canApply: false, blockingReason: 'ALREADY_APPLIED', application };
  await press(text('webReview.apply').replace('{{count}}', '1'));
  await screen.findByText(text('webReview.block.ALREADY_APPLIED'));
  expect(service.bodiesOf(applying)).toEqual([
    {
      idempotencyKey: expect.any(String),
      ...{ expectedReviewVersion: 1, expectedPreviewHash: hash('c'), expectedRecordVersion: 4 },
      ...{ expectedStepVersions: [{ id: 'sr1', statusVersion: 2 }], selectedStepIds: ['s1'] },
    },
  ]);
});
