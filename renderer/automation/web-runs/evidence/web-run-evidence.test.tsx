import { act, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { serve, showInSession } from '../../scenarios/scripted-service.fixture.tsx';
import { WebRunEvidence } from './web-run-evidence.tsx';

afterEach(() => void vi.useRealTimers());

// Selects call this, which the test's page doesn't have.
Element.prototype.scrollIntoView = () => {};

const text = (key: MessageKey) => catalogs[key].ko;
const evidence = 'GET /api/projects/p1/automation-runs/r1/evidence';
const later = (ms: number) => new Date(Date.now() + ms).toISOString();

const artifact = (id: string, status = 'READY') => ({
  ...{ id, runId: 'r1', stepId: null, kind: 'SCREENSHOT', mimeType: 'image/png', sizeBytes: 4, status },
  expiresAt: later(60_000),
});

type Shown = { artifacts?: object[]; counts?: object; access?: object; props?: object };

/** Shows the pictures of a run; each address that is handed out lives for half a minute. */
function showEvidence({ artifacts = [artifact('a1'), artifact('a2')], counts, access, props }: Shown) {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  let given = 0;
  const list = { artifacts, pendingCount: 0, failedCount: 0, ...counts };
  const give = (artifactId: string) => () => {
    given += 1;
    return {
      artifactId,
      url: `https://store.test/${artifactId}/${given}`,
      expiresAt: later(30_000),
      ...access,
    };
  };
  const service = serve({
    [evidence]: () => list,
    [`${evidence}?sourceStepId`]: () => ({ ...list, sourceStepId: 's1' }),
    [`${evidence}/a1/access`]: give('a1'),
    [`${evidence}/a2/access`]: give('a2'),
  });
  const viewer = (more?: object) => (
    <WebRunEvidence
      projectId="p1"
      runId="r1"
      revision="1"
      enabled
      visible
      polling={false}
      {...props}
      {...more}
    />
  );
  const { show } = showInSession(viewer());
  return { list, service, change: (more: object) => show(viewer(more)) };
}

const picture = () => screen.queryByRole('img')?.getAttribute('src');

test('the last picture is shown until another is chosen, which gives way when it is gone', async () => {
  const { list, change } = showEvidence({});
  await vi.waitFor(() => expect(picture()).toContain('/a2/'));
  fireEvent.click(screen.getByRole('combobox'));
  fireEvent.click(await screen.findByRole('option', { name: /1/ }));
  await vi.waitFor(() => expect(picture()).toContain('/a1/'));
  list.artifacts = [artifact('a1', 'EXPIRED'), artifact('a2')];
  change({ revision: '2' });
  await vi.waitFor(() => expect(picture()).toContain('/a2/'));
});

test('a picture shows on a computer whose clock is a little behind, and is renewed in time', async () => {
  const { service } = showEvidence({ access: { expiresAt: later(62_500) } });
  await vi.waitFor(() => expect(picture()).toContain('/a2/'));
  await act(() => vi.advanceTimersByTimeAsync(59_500));
  expect(service.bodiesOf(`${evidence}/a2/access`)).toHaveLength(2);
});

test('an address is renewed before it ends, and only while the window is seen', async () => {
  const { service, change } = showEvidence({});
  const asked = () => service.bodiesOf(`${evidence}/a2/access`).length;
  await vi.waitFor(() => expect(picture()).toContain('/a2/1'));
  await act(() => vi.advanceTimersByTimeAsync(27_000));
  expect(asked()).toBe(1);
  await act(() => vi.advanceTimersByTimeAsync(1100));
  await vi.waitFor(() => expect(picture()).toContain('/a2/2'));
  change({ visible: false });
  expect(picture()).toBeUndefined();
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(asked()).toBe(2);
  change({ visible: true });
  await vi.waitFor(() => expect(picture()).toContain('/a2/3'));
});

test.for([
  { url: 'http://store.test/a2' },
  { artifactId: 'a1' },
  { expiresAt: later(-1) },
  { expiresAt: later(3_600_000) },
])('an address with %j is not used', async (access) => {
  showEvidence({ access });
  await screen.findByText(text('webExecution.imageError'));
  expect(picture()).toBeUndefined();
});

test.for<[MessageKey, Shown]>([
  [
    'webExecution.evidenceUnavailable',
    { artifacts: [artifact('a1', 'EXPIRED'), artifact('a2', 'UNAVAILABLE')] },
  ],
  ['webExecution.evidenceExpired', { artifacts: [artifact('a1', 'EXPIRED')] }],
  ['webExecution.evidenceDisabled', { artifacts: [], props: { captureEvidence: false } }],
  ['webExecution.evidenceUnknown', { artifacts: [], props: { captureEvidence: null } }],
  ['webExecution.noEvidence', { artifacts: [] }],
  ['webExecution.evidenceFailed', { counts: { failedCount: 2 } }],
  ['webExecution.stepEvidenceFailed', { counts: { failedCount: 2 }, props: { sourceStepId: 's1' } }],
])('says %s', async ([key, shown]) => {
  showEvidence(shown);
  await screen.findByText(text(key).replace('{{count}}', '2'));
});
