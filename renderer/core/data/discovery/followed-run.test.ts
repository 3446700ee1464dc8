import { waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { openSession } from '../../session/page-session.fixture.tsx';
import { discoveryClient } from './discovery-client.ts';
import { useDiscoveryAiTraces } from './use-discovery-ai-traces.ts';
import { useDiscoveryPreview } from './use-discovery-preview.ts';

beforeEach(() => void vi.restoreAllMocks());

test('records are read on from the last one, none twice, and the oldest make room for the latest', async () => {
  const length = 203;
  vi.spyOn(discoveryClient, 'traces').mockImplementation(async (projectId, runId, query) => {
    const { afterSequence = 0 } = query;
    // Each page begins with the last record of the one before.
    const events = Array.from({ length: 4 }, (_, index) => ({ eventId: `e${afterSequence + index}` }));
    const nextSequence = afterSequence + 3;
    const hasMore = nextSequence < length;
    return {
      projectId,
      runId,
      afterSequence,
      nextSequence,
      lastEventSequence: length,
      hasMore,
      events,
    } as never;
  });
  const traces = openSession().use(() => useDiscoveryAiTraces('p1', 'r1', true));
  await waitFor(() => expect(traces.current.data).toBeDefined());
  let reading = await traces.current.refetch();
  while (reading.isSuccess && reading.data.hasMore) reading = await traces.current.refetch();

  expect(reading).toMatchObject({ error: null, data: { isCut: true } });
  const events = reading.data?.events ?? [];
  expect(events.map(({ eventId }) => eventId)).toEqual(
    Array.from({ length: 200 }, (_, index) => `e${index + length - 198}`),
  );
});

test('a picture that has not changed stays the same', async () => {
  const preview = { revision: 7 };
  const read = vi
    .spyOn(discoveryClient, 'preview')
    .mockResolvedValueOnce(preview as never)
    .mockResolvedValue('unchanged');
  const shown = openSession().use(() => useDiscoveryPreview('p1', 'r1', 'RUNNING', true));
  await waitFor(() => expect(shown.current.data).toBe(preview));
  await shown.current.refetch();
  expect(read).toHaveBeenLastCalledWith({ projectId: 'p1', runId: 'r1', afterRevision: 7 });
  expect(shown.current.data).toBe(preview);
});
