import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { apiService } from '../api-service.ts';
import { addDesign } from './add-design.fixture.ts';
import { useCreateDesignConnection } from './design-connections.ts';
import { useDesignGraphSnapshot } from './design-graph.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

test('queued writes go out one by one, each with the version of its start, and only a conflict reads the graph again', async () => {
  const { id: projectId } = (await apiService.createProject(emptyProject())).data;
  const add = (title: string) => addDesign(projectId, title);
  const [home, list, detail] = [await add('Home'), await add('List'), await add('Detail')];

  const { use } = openSession();
  const graph = use(() => useDesignGraphSnapshot(projectId));
  await waitFor(() => expect(graph.current.isSuccess).toBe(true));
  const expectedVersion = graph.current.data?.snapshotVersion ?? home.designGraphVersion;
  const connect = use(() => useCreateDesignConnection(projectId));
  const held = Promise.withResolvers<void>();
  const end = control.delay('POST /api/design-connections', held.promise, { times: 1 });
  const draw = (source: string, target: string) =>
    connect.current.mutateAsync({
      projectId,
      sourceDesignId: source,
      targetDesignId: target,
      expectedVersion,
    });
  const writes = [draw(home.id, list.id), draw(list.id, detail.id), draw(detail.id, home.id)];
  const lines = () => graph.current.data?.connections.length;
  await waitFor(() => expect(lines()).toBe(3));

  const { designGraphVersion } = await add('Meanwhile');
  const readings = () => control.requests('GET /api/projects/:id/design-graph-snapshot').length;
  const readBefore = readings();
  held.resolve();
  const outcomes = (await Promise.allSettled(writes)).map(({ status }) => status);
  end();

  const versions = control
    .requests('POST /api/design-connections')
    .map(({ body }) => (body as { expectedVersion: string }).expectedVersion);
  // The first was already under way when a colleague changed the graph, and goes out again.
  const newest = designGraphVersion;
  expect(versions).toEqual([expectedVersion, newest, newest, newest]);
  expect(outcomes).toEqual(['fulfilled', 'fulfilled', 'fulfilled']);
  expect(readings()).toBe(readBefore + 1);
  await waitFor(() => expect(lines()).toBe(3));
});
