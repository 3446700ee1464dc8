import { act, waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { ChangedMeanwhile } from '../../errors/changed-meanwhile.ts';
import { failedWrites } from '../../errors/failed-writes.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { apiService } from '../api-service.ts';
import type { DesignGraphVersion, WorkspaceRevision } from '../version-tokens.ts';
import { addDesign } from './add-design.fixture.ts';
import { useCreateDesignConnection } from './design-connections.ts';
import { fetchDesignGraphSnapshot, useDesignGraphSnapshot } from './design-graph.ts';
import { useDesignLayoutSaver } from './design-layout-saver.ts';
import type { Design } from './design-records.ts';
import { patchDesign } from './design-requests.ts';
import { useChangeDesignInPlace } from './designs.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

async function openCanvas() {
  const { id: projectId } = (await apiService.createProject(emptyProject())).data;
  const add = (title: string) => addDesign(projectId, title);
  const [home, list] = [await add('Home'), await add('List')];
  const { use } = openSession();
  const graph = use(() => useDesignGraphSnapshot(projectId));
  await waitFor(() => expect(graph.current.isSuccess).toBe(true));
  const saver = use(() => useDesignLayoutSaver(projectId));
  const shown = (id: string) => graph.current.data?.designs.find((design) => design.id === id) as Design;
  const move = (id: string, canvasX: number) =>
    saver.current.mutateAsync({
      seen: shown(id),
      change: { canvasX, canvasY: 0 },
      workspaceRevision: graph.current.data?.workspaceRevision as WorkspaceRevision,
    });
  const moveElsewhere = async (id: string, canvasX: number) => {
    const { data } = await fetchDesignGraphSnapshot(projectId);
    const expectedWorkspaceRevision = data?.workspaceRevision as WorkspaceRevision;
    await patchDesign(id, { projectId, canvasX, canvasY: 0, expectedWorkspaceRevision });
  };
  const placeOf = (id: string) => control.records.designPlaces.where({ designId: id }).first()?.canvasX;
  return { projectId, home, list, use, graph, shown, move, moveElsewhere, placeOf };
}

test('quick drags in a row are all stored, and a new title given meanwhile as well', async () => {
  const { projectId, home, list, use, shown, move, placeOf } = await openCanvas();
  const update = use(() => useChangeDesignInPlace(projectId));
  const held = Promise.withResolvers<void>();
  const end = control.delay('PATCH /api/designs/:designId', held.promise, { times: 1 });
  const writes = Promise.all([
    move(home.id, 10),
    move(list.id, 20),
    move(home.id, 30),
    update.current.mutateAsync({ seen: home, change: { title: 'Start' } }),
  ]);
  await waitFor(() => expect(shown(home.id)).toMatchObject({ title: 'Start', canvasX: 30 }));
  held.resolve();
  await writes;
  end();
  expect([placeOf(home.id), placeOf(list.id)]).toEqual([30, 20]);
  await waitFor(() => expect(shown(home.id)).toMatchObject({ title: 'Start', canvasX: 30 }));
});

test("a colleague's move refuses nothing, unless it is of the same design", async () => {
  const { home, list, move, moveElsewhere, shown, placeOf } = await openCanvas();
  await moveElsewhere(list.id, 5);
  control.fail('PATCH /api/designs/:designId', 503, undefined, { times: 1 });
  await act(() => move(home.id, 10));
  expect([placeOf(home.id), placeOf(list.id)]).toEqual([10, 5]);

  await waitFor(() => expect(shown(list.id).canvasX).toBe(5));
  await moveElsewhere(list.id, 6);
  await act(() => expect(move(list.id, 20)).rejects.toThrow(ChangedMeanwhile));
  expect(placeOf(list.id)).toBe(6);
  const [refused] = failedWrites();
  refused?.retry?.();
  await waitFor(() => expect(placeOf(list.id)).toBe(20));
});

test('a drag that is stored while a new line has everything read again stays where it is', async () => {
  const { projectId, home, list, use, graph, move, shown } = await openCanvas();
  const connect = use(() => useCreateDesignConnection(projectId));
  const held = Promise.withResolvers<void>();
  const route = `GET /api/projects/${projectId}/design-graph-snapshot`;
  control.holdReply(route, held.promise, { times: 1 });
  const readings = control.requests(route).length;
  control.fail('POST /api/design-connections', 409, 'api.error.designGraph.versionConflict', { times: 1 });
  const line = connect.current.mutateAsync({
    ...{ projectId, sourceDesignId: home.id, targetDesignId: list.id },
    expectedVersion: graph.current.data?.snapshotVersion as DesignGraphVersion,
  });
  await waitFor(() => expect(control.requests(route).length).toBe(readings + 1));
  await act(() => move(home.id, 10));
  held.resolve();
  await act(() => line);
  expect(shown(home.id).canvasX).toBe(10);
});
