import { act, waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { apiService } from '../api-service.ts';
import type { WorkspaceRevision } from '../version-tokens.ts';
import { useDesignGraphSnapshot } from './design-graph.ts';
import { useDesignLayoutSaver } from './design-layout-saver.ts';
import { patchDesign, postDesign, useUpdateDesign } from './designs.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

async function openCanvas() {
  const { id: projectId } = (await apiService.createProject(emptyProject())).data;
  const add = async (title: string) => {
    const content = { title, description: null, tagIds: [], imageUrl: null, imageKey: null };
    return (await postDesign({ ...content, projectId, idempotencyKey: crypto.randomUUID() })).data;
  };
  const [home, list] = [await add('Home'), await add('List')];
  const { use } = openSession();
  const graph = use(() => useDesignGraphSnapshot(projectId));
  await waitFor(() => expect(graph.current.isSuccess).toBe(true));
  const saver = use(() => useDesignLayoutSaver(projectId));
  const revision = () => graph.current.data?.workspaceRevision as WorkspaceRevision;
  const move = (id: string, x: number, expectedWorkspaceRevision = revision()) =>
    saver.current.saveAsync({ id, payload: { canvasX: x, canvasY: 0 }, expectedWorkspaceRevision });
  const placeOf = (id: string) => control.records.designPlaces.where({ designId: id }).first()?.canvasX;
  return { projectId, home, list, use, graph, saver, revision, move, placeOf };
}

test('quick drags in a row are all stored, and a new title given meanwhile as well', async () => {
  const { projectId, home, list, use, graph, saver, move, placeOf } = await openCanvas();
  const update = use(() => useUpdateDesign(projectId));
  const held = Promise.withResolvers<void>();
  const end = control.delay('PATCH /api/designs/:designId', held.promise, { times: 1 });
  const payload = { title: 'Start', expectedUpdatedAt: home.updatedAt };
  const writes = act(() =>
    Promise.all([
      move(home.id, 10),
      move(list.id, 20),
      move(home.id, 30),
      update.current.mutateAsync({ id: home.id, payload }),
    ]),
  );
  held.resolve();
  await writes;
  end();
  expect([placeOf(home.id), placeOf(list.id)]).toEqual([30, 20]);
  await waitFor(() => expect(saver.current.hasUnsavedChanges).toBe(false));
  await waitFor(() =>
    expect(graph.current.data?.designs.find(({ id }) => id === home.id)).toMatchObject({
      title: 'Start',
      canvasX: 30,
    }),
  );
});

test("a layout refused for somebody else's stays in sight until it is discarded", async () => {
  const { projectId, home, list, saver, graph, revision, move, placeOf } = await openCanvas();
  const seen = revision();
  await patchDesign(list.id, { projectId, canvasX: 5, canvasY: 5, expectedWorkspaceRevision: seen });
  await act(() => expect(move(home.id, 10, seen)).rejects.toThrow());
  await waitFor(() => expect(saver.current.failed).toBe(true));
  expect(saver.current.drafts.get(home.id)?.canvasX).toBe(10);
  expect(placeOf(home.id)).toBeUndefined();

  act(() => saver.current.discard());
  expect([saver.current.failed, saver.current.hasUnsavedChanges]).toEqual([false, false]);
  await waitFor(() => expect(revision()).not.toBe(seen));
  expect(graph.current.data?.designs.find(({ id }) => id === list.id)?.canvasX).toBe(5);
  await act(() => move(home.id, 40));
  expect(placeOf(home.id)).toBe(40);
});
