import { act, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { lost, refused, serve, showInSession } from '../scripted-service.fixture.tsx';
import { RefreshCoordinatorBanner } from './refresh-coordinator-banner.tsx';

const text = (key: MessageKey) => catalogs[key].ko;
const project = '/api/projects/p1';
const model = 'vrx/qwen3.8-flash';
const idle = { queued: 0, processing: 0, ready: 0, expired: 0 };

afterEach(() => vi.useRealTimers());

/** Opens a project whose queue is as the test says, and lets time pass at once. */
async function openProject(given: { queue?: Partial<typeof idle>; model?: string; firstAnswer?: unknown }) {
  vi.useFakeTimers();
  const queue = { ...idle, ...given.queue };
  const consume = vi.fn<() => unknown>(() => {
    queue.ready = Math.max(0, queue.ready - 1);
    return { job: { status: 'REVIEW_REQUIRED', testCaseId: 'tc-1' } };
  });
  const setting = { revision: 1, enabled: true, dailyLimit: 5, model: given.model ?? model };
  const read = vi.fn<() => unknown>(() => ({ setting, jobs: [], queue: { ...queue } }));
  if (given.firstAnswer) read.mockImplementationOnce(() => given.firstAnswer);
  const { bodiesOf } = serve({
    [`GET ${project}`]: () => ({ id: 'p1', title: 'Dalmuri', status: 'ACTIVE', userId: 'u1' }),
    [`GET ${project}/members`]: () => [],
    [`GET ${project}/scenario-refresh`]: read,
    [`GET ${project}/app-discovery/capabilities`]: () => ({
      protocolVersion: 4,
      contractVersions: ['1'],
      platforms: ['ANDROID'],
      enabled: true,
    }),
    [`POST ${project}/scenario-refresh/consume`]: consume,
  });
  showInSession(<RefreshCoordinatorBanner projectId="p1" />);
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  await pass(20_000);
  return {
    consume,
    read,
    queue,
    pass,
    consumed: () => bodiesOf(`POST ${project}/scenario-refresh/consume`).length,
  };
}

test.each([
  ['nothing is ready', { queue: { queued: 2 } }, 0],
  ['three are ready', { queue: { ready: 3 } }, 3],
  ['another computer works on one', { queue: { ready: 3, processing: 1 } }, 0],
  ['the setting names another model', { queue: { ready: 3 }, model: 'another' }, 0],
])('works through the queue alone: %s', async (_, given, count) => {
  const { consumed } = await openProject(given);
  expect(consumed()).toBe(count);
});

test('a job that another computer has given up is taken over, although further ones are being worked on', async () => {
  const { consume } = await openProject({ queue: { expired: 1, processing: 1 } });
  expect(consume).toHaveBeenCalled();
});

test('after a reading that failed the queue goes on by itself with the next one that works', async () => {
  const { consumed, queue, pass, read } = await openProject({ firstAnswer: refused(503) });
  queue.ready = 1;
  await pass(20_000);
  expect(consumed()).toBe(1);
  read.mockImplementationOnce(() => lost);
  await pass(5000);
  screen.getByText(text('scenarioRefresh.paused'));
  queue.ready = 1;
  await pass(20_000);
  expect(consumed()).toBe(2);
  screen.getByText(text('scenarioRefresh.active'));
});

test.each([
  [
    'a failed job',
    () => ({ job: { status: 'FAILED', errorCode: 'AI_TIMEOUT', testCaseId: 'tc-1' } }),
    'api.error.appDiscovery.timeout',
  ],
  ['a lost reply', () => lost, 'api.error.default'],
] satisfies [string, () => unknown, MessageKey][])(
  'after %s nothing more is paid for until the user says so',
  async (_, answer, message) => {
    const { consume, consumed, queue, pass } = await openProject({});
    consume.mockImplementationOnce(answer);
    queue.ready = 2;
    await pass(60_000);
    expect(consumed()).toBe(1);
    screen.getByText(text(message));
    fireEvent.click(screen.getByRole('button', { name: text('scenarioRefresh.resume') }));
    await pass(20_000);
    expect(consumed()).toBe(3);
    screen.getByText(text('scenarioRefresh.active'));
  },
);
