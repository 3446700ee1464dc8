/*
 * Tests the evidence list as rendered, against an api made of plain functions: expiry, files that
 * differ from their record, abandoned downloads and files that arrive late. `showPicture` renders
 * one screenshot, clicks its preview button, and returns the signals of the content requests with
 * a way to switch attempts. The last test renders for itself because its list has to start empty.
 * Each test sets up fake timers, and real ones are restored afterwards.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import type { EvidenceItem } from '../../core/data/mobile-runs/evidence-records.ts';
import { PageSession } from '../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../core/session/session-query-client.ts';
import { AttemptEvidenceList } from './attempt-evidence-list.tsx';

afterEach(() => void vi.useRealTimers());

const text = (key: 'preview' | 'expired' | 'invalidFile') => catalogs[`mobileEvidence.${key}`].ko;
/**
 * Has the 4 bytes that the record below states. Its type equals 'image/png' only when letter case
 * and everything from the semicolon on are disregarded.
 */
const picture = new Blob(['1234'], { type: 'image/PNG; charset=binary' });

/** Shows one screenshot that is kept for another minute. */
async function showPicture(
  known: Partial<EvidenceItem> = {},
  file: Promise<Blob> = Promise.resolve(picture),
) {
  // Must come before `expiresAt` is worked out, so that the expiry lies on the fake clock. That
  // clock also moves with real time, which lets the waiting queries finish.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const item: EvidenceItem = {
    ...{
      id: 'art_1',
      kind: 'SCREENSHOT',
      availability: 'AVAILABLE',
      mimeType: 'image/png',
      fileSizeBytes: 4,
    },
    expiresAt: new Date(Date.now() + 60_000).toISOString(),
    ...known,
  };
  const signals: AbortSignal[] = [];
  const api = {
    artifacts: async () => ({ items: [item], total: 1 }),
    artifactContent: (_id: string, signal: AbortSignal) => {
      signals.push(signal);
      return file;
    },
  };
  vi.stubGlobal('URL', Object.assign(URL, { createObjectURL: () => 'blob:1', revokeObjectURL: vi.fn() }));
  const list = (attemptId: string) => (
    <PageSession client={createSessionQueryClient()}>
      <AttemptEvidenceList {...{ api, attemptId }} scopeKey={['run']} enabled />
    </PageSession>
  );
  const { rerender } = showWidgets(list('att_1'));
  fireEvent.click(await screen.findByRole('button', { name: new RegExp(`^${text('preview')}:`) }));
  return { signals, showAttempt: (id: string) => rerender(list(id)) };
}

test('a picture closes and can no longer be opened once it is not kept any more', async () => {
  await showPicture();
  await screen.findByRole('img');
  // Just past the 60,000 ms for which the item is kept, so that a timer set for the expiry has
  // run.
  await act(() => vi.advanceTimersByTimeAsync(60_002));
  await vi.waitFor(() => expect(screen.queryByRole('img')).toBeNull());
  await screen.findByText(text('expired'));
  expect(screen.getByRole('button', { name: new RegExp(`^${text('preview')}:`) })).toHaveProperty(
    'disabled',
    true,
  );
});

// Each case departs from the fetched file in one point: 5 bytes against its 4, or image/webp
// against image/png. Either one makes `checkEvidenceFile` answer 'mobileEvidence.invalidFile'.
test.for([{ fileSizeBytes: 5 }, { mimeType: 'image/webp' }])(
  'a file that should be %j is refused',
  async (known) => {
    await showPicture(known);
    await screen.findByText(text('invalidFile'));
    expect(screen.queryByRole('img')).toBeNull();
  },
);

test('a download ends unseen when another attempt is shown', async () => {
  // The promise never settles, so the download is still under way when the attempt changes.
  const { signals, showAttempt } = await showPicture({}, new Promise(() => {}));
  await vi.waitFor(() => expect(signals).toHaveLength(1));
  // Another attempt id gives `EvidenceFiles` another key, so the old instance unmounts together
  // with its request.
  showAttempt('att_2');
  // One entry also shows that the new attempt fetched no file by itself.
  expect(signals.map(({ aborted }) => aborted)).toEqual([true]);
  expect(screen.queryByRole('alert')).toBeNull();
});

test('a picture that arrives after the end of its attempt is not waited for until the next usual look', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const item = { id: 'art_1', kind: 'SCREENSHOT', availability: 'AVAILABLE', mimeType: 'image/png' } as const;
  const items: EvidenceItem[] = [];
  const api = {
    // Answers with a copy, so the later push cannot alter a list that was already handed out.
    artifacts: async () => ({ items: [...items], total: items.length }),
    artifactContent: vi.fn(),
  };
  // Both renders share this client, so the end of the attempt meets the empty list that is already
  // cached.
  const client = createSessionQueryClient();
  const list = (isOver: boolean) => (
    <PageSession client={client}>
      <AttemptEvidenceList {...{ api, isOver }} attemptId="att_1" scopeKey={['run']} enabled />
    </PageSession>
  );
  const { rerender } = showWidgets(list(false));
  await screen.findByText(catalogs['mobileEvidence.empty'].ko);
  rerender(list(true));
  // The attempt has been over for half a second when the file appears, so a single look right at
  // the end would miss it.
  await act(() => vi.advanceTimersByTimeAsync(500));
  items.push(item);
  await act(() => vi.advanceTimersByTimeAsync(3000));
  // Does not wait: the button has to be there once the 3,000 ms have passed.
  screen.getByRole('button', { name: new RegExp(`^${text('preview')}:`) });
});
