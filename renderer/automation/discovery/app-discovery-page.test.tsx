import { fireEvent, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { localDiscoveryCapabilities } from '../../../shared/contracts/discovery/discovery-capabilities.ts';
import { idleDiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import { lost, serve, showInSession } from '../scenarios/scripted-service.fixture.tsx';
import { AppDiscoveryPage } from './app-discovery-page.tsx';

const moment = '2026-01-01T09:00:00Z';
const ids = { projectId: 'p1', runId: 'r1' };
const question = {
  interactionRef: crypto.randomUUID(),
  executionEpoch: 1,
  version: 1,
  status: 'PENDING',
  category: 'LOGIN',
  prompt: 'Sign in, please.',
  promptKey: null,
  deadlineAt: moment,
} as const;
const run = {
  ...ids,
  serverTime: moment,
  version: 7,
  executionEpoch: 1,
  status: 'WAITING_USER',
  lastEventSequence: 4,
  isOwner: true,
  selectedModel: 'vrx/model',
  packageSnapshot: 'example.app',
  counts: { screens: 1, actions: 1, modelCalls: 1, decisionCalls: 1, assetCalls: 0, activeMs: 1 },
  createdAt: moment,
  completedAt: null,
  completionReason: null,
  errorCode: null,
  interaction: question,
};
const noTraces = {
  ...ids,
  afterSequence: 0,
  nextSequence: 0,
  lastEventSequence: 0,
  hasMore: false,
  events: [],
};

const readRun = vi.fn<() => unknown>();
const getDiscoveryState = vi.fn();
const answerDiscovery = vi.fn();
const getWorkerState = vi.fn();
const stopWorker = vi.fn();
const getDiscoveryPreview = vi.fn();
beforeEach(() => {
  vi.resetAllMocks();
  getDiscoveryPreview.mockResolvedValue({ success: true, ...ids, unchanged: false, preview: null });
  readRun.mockReturnValue(run);
});

function openPage({
  owner = 'u1',
  isActive = true,
  capabilities = { ...localDiscoveryCapabilities(), enabled: true } as object,
} = {}) {
  const route = 'GET /api/projects/p1';
  serve(
    {
      [route]: () => ({
        id: 'p1',
        title: 'Tickets',
        userId: owner,
        status: 'ACTIVE',
        androidPackage: 'example.app',
      }),
      [`${route}/members`]: () => [],
      [`${route}/app-discovery/capabilities`]: () => capabilities,
      [`${route}/app-discovery/runs/r1`]: readRun,
      [`${route}/app-discovery/runs/r1/ai-traces`]: () => noTraces,
      [`${route}/app-discovery/runs/r1/results`]: () => ({ run, createdDesigns: 0, createdTestCases: 0 }),
      'GET /api/mobile-automation/agents/devices': () => [],
    },
    {
      startDiscovery: vi.fn(),
      cancelDiscovery: vi.fn(),
      getDiscoveryState,
      answerDiscovery,
      getWorkerState,
      stopWorker,
      getDiscoveryCapabilities: async () => localDiscoveryCapabilities(),
      getDiscoveryPreview,
      ensureProjectAgent: async () => ({ status: 'registered', agentId: 'a1', projectIds: ['p1'] }),
    },
  );
  return showInSession(<AppDiscoveryPage projectId="p1" isActive={isActive} onTransitionChange={() => {}} />);
}

const text = (key: MessageKey) => catalogs[key].ko;
const reach = (state: object) =>
  getDiscoveryState.mockResolvedValue({ success: true, state: { ...idleDiscoveryState, ...ids, ...state } });

test('what is typed for the app goes to the device once, and is not kept when that is refused', async () => {
  const inputFields = [{ id: 'field-0', label: '', type: 'password', required: true }];
  reach({ phase: 'WAITING_USER', question: { ...question, inputFields } });
  answerDiscovery.mockResolvedValue({ success: false, error: { code: 'INPUT_INVALID' } });
  openPage();
  const field = await screen.findByLabelText<HTMLInputElement>(
    new RegExp(`^${text('appDiscovery.input.type.password')}`),
  );
  fireEvent.change(field, { target: { value: 'secret words' } });
  const form = field.form as HTMLFormElement;
  fireEvent.submit(form);
  fireEvent.submit(form);

  await screen.findByText(text('discoveryError.message'));
  expect(field.value).toBe('');
  expect(answerDiscovery).toHaveBeenCalledTimes(1);
  expect(answerDiscovery.mock.calls[0]?.[0]).toMatchObject({
    interactionRef: question.interactionRef,
    answer: {
      action: 'CONTINUE',
      answer: null,
      localInputs: [{ id: 'field-0', value: 'secret words' }],
      expectedRunVersion: 7,
    },
  });
});

const newer = { ...run, interaction: { ...question, interactionRef: crypto.randomUUID() } };
test.each<[string, unknown, MessageKey]>([
  ['the network is away', lost, 'appDiscovery.ui.offline'],
  ['the run has another question', newer, 'discoveryError.message'],
])('what is typed for the app stays on the page while %s', async (_, found, reason) => {
  const inputFields = [{ id: 'field-0', label: 'Email', type: 'text', required: true }] as const;
  reach({ phase: 'WAITING_USER', question: { ...question, inputFields } });
  openPage();
  const field = await screen.findByLabelText<HTMLInputElement>(/Email/);
  fireEvent.change(field, { target: { value: 'emma' } });
  readRun.mockReturnValue(found);
  fireEvent.submit(field.form as HTMLFormElement);
  await screen.findAllByText(text(reason));
  expect(field.value).toBe('emma');
  expect(answerDiscovery).not.toHaveBeenCalled();
});

test.each([
  ['RUNNING', true],
  ['FINALIZING', false],
])(
  'an exploration that is %s can be ended with its results: %s, and always without',
  async (phase, canBe) => {
    reach({ phase });
    openPage();
    const end = await screen.findByRole('button', { name: text('appDiscovery.ui.stop') });
    expect(end).toHaveProperty('disabled', !canBe);
    fireEvent.click(screen.getByText(text('appDiscovery.ui.preserve')));
    expect(end).toHaveProperty('disabled', false);
  },
);

test('the end of a run is told once, and its failure too', async () => {
  const finished = { phase: 'FINISHED', cleanupConfirmed: true };
  const notice = text('appDiscovery.ui.finishedHelp');
  reach({ ...finished, outcome: 'COMPLETED' });
  for (const isTold of [true, false]) {
    const { unmount } = openPage();
    await screen.findByText(text('appDiscovery.results.empty'));
    expect(screen.queryByText(notice) !== null).toBe(isTold);
    unmount();
  }
  reach({ ...finished, outcome: 'FAILED', errorCode: 'AI_TIMEOUT' });
  openPage();
  await screen.findByText(text('discoveryError.message'));
  expect(screen.queryByText(notice)).toBeNull();
});

test('a service that was silent during a run is not told of once the run has ended well', async () => {
  reach({ phase: 'RUNNING' });
  readRun.mockReturnValue(lost);
  openPage();
  await screen.findByText(text('appDiscovery.ui.offline'));
  reach({ phase: 'FINISHED', cleanupConfirmed: true, outcome: 'COMPLETED' });
  await screen.findByText(text('appDiscovery.results.empty'));
  expect(screen.queryByText(text('appDiscovery.ui.offline'))).toBeNull();
});

test('whoever may only read learns that, and nothing about devices', async () => {
  reach({ ...idleDiscoveryState, runId: null });
  openPage({ owner: 'u2' });
  await screen.findByText(text('appDiscovery.ui.readOnly'));
  expect(screen.queryByText(text('appDiscovery.ui.noDevice'))).toBeNull();
});

test('whoever has test runs taken on this computer learns so, and ends that before anything is explored', async () => {
  reach({ ...idleDiscoveryState, runId: null });
  getWorkerState.mockResolvedValue({ status: 'polling' });
  stopWorker.mockImplementation(async () => {
    getWorkerState.mockResolvedValue({ status: 'stopped' });
    return getWorkerState();
  });
  openPage();
  const stop = await screen.findByRole('button', { name: text('desktopWorker.stop') });
  const start = screen.getByRole('button', { name: text('appDiscovery.ui.start') });
  expect(start).toHaveProperty('disabled', true);
  stop.focus();
  fireEvent.click(stop);
  await vi.waitFor(() => expect(document.activeElement).toBe(start));
  expect(start).toHaveProperty('disabled', false);
});

test('a device in use is named as what stands in the way', async () => {
  const error = { code: 'VERSION_CONFLICT', paths: ['deviceId'] };
  getDiscoveryState.mockResolvedValue({ success: false, error });
  openPage();
  const reason = await screen.findAllByText(text('api.error.appDiscovery.deviceBusy'));
  expect(reason).not.toHaveLength(0);
  expect(screen.queryByText(text('discoveryError.help'))).toBeNull();
});

test.each([
  ['before an exploration', { ...idleDiscoveryState, runId: null }],
  ['while one goes on', { phase: 'RUNNING' }],
])('an AI that is away %s is not taken for a service that does not answer', async (_, state) => {
  reach(state);
  const messageKey = 'api.error.appDiscovery.unavailable';
  openPage({ capabilities: { status: 503, messageKey } });
  await screen.findAllByText(text(messageKey));
  expect(screen.queryByText(text('appDiscovery.ui.offline'))).toBeNull();
});

test('a question that opens over another page shows the screen that it is about', async () => {
  // Not known to the test's browser.
  Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
  const frame = {
    captureRef: 'c1',
    capturedAt: 1,
    width: 1,
    height: 1,
    dataUrl: 'data:image/png;base64,iVBORw0KGgo=',
  };
  const preview = { revision: 1, executionEpoch: 1, stage: null, active: false, unavailable: false, frame };
  getDiscoveryPreview.mockResolvedValue({ success: true, ...ids, unchanged: false, preview });
  reach({ phase: 'WAITING_USER', question: { ...question, sourceCaptureRef: 'c1' } });
  openPage({ isActive: false });
  await screen.findByRole('img', { name: text('appDiscovery.wait.screenTitle') });
});
