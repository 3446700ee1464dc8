import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { projectKeys } from './project-keys.ts';
import { useDesktopProjectNavigation } from './project-navigation.ts';
import type { Project } from './project-records.ts';
import { useCreateProject, useDeleteProject, useProject, useUpdateProject } from './projects.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

test('the project rail lists every project once and follows each change without waiting for a reading', async () => {
  for (let count = 0; count < 21; count += 1) {
    await control.as('seoyeon', 'POST', '/api/projects', emptyProject());
  }
  const { client, use } = openSession();
  const rail = use(() => useDesktopProjectNavigation(true));
  const titles = () => rail.current.data?.map(({ title }) => title);
  await waitFor(() => expect(titles()).toHaveLength(21));

  const reading = Promise.withResolvers<void>();
  const end = control.delay('GET /api/projects', reading.promise);
  use(useCreateProject).current.mutate({ ...emptyProject(), title: 'New' });
  await waitFor(() => expect(titles()).toHaveLength(22));
  const projectId = rail.current.data?.[0]?.id ?? '';
  const seen = use(() => useProject(projectId)).current.data as Project;
  expect(seen.title).toBe('New');

  use(useUpdateProject).current.mutate({ seen, change: { title: 'Renamed' } });
  await waitFor(() => expect(titles()?.[0]).toBe('Renamed'));
  use(useDeleteProject).current.mutate({ id: projectId, payload: { confirmationTitle: 'Renamed' } });
  await waitFor(() => expect(titles()).toHaveLength(21));
  expect(client.getQueriesData({ queryKey: projectKeys.detail(projectId) })).toEqual([]);
  end();
  reading.resolve();
});
