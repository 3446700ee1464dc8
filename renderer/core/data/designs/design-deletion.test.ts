import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { fetchDesignDeleteImpact, useBulkDeleteDesigns } from './design-deletion.ts';
import type { Design } from './design-records.ts';
import { postDesign } from './design-requests.ts';
import { useUpdateDesign } from './designs.ts';
import { useMappingSnapshot } from './mapping.ts';
import { useAssignDesignTestCases } from './mapping-links.ts';
import { createProjectTag } from './tags.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

/** A project's designs as its page shows them: two, the first of which has a tag by which they can be filtered. */
async function openDesigns() {
  const { id: projectId } = (await apiService.createProject(emptyProject())).data;
  const { tag } = requireData((await createProjectTag(projectId, 'booking')).data);
  const add = async (title: string, tagIds: string[]) =>
    (
      await postDesign({
        ...{ title, description: null, tagIds, imageUrl: null, imageKey: null },
        ...{ projectId, idempotencyKey: crypto.randomUUID() },
      })
    ).data;
  const [list, welcome] = [await add('List', [tag.id]), await add('Welcome', [])];
  const { use } = openSession();
  const mapping = use(() => useMappingSnapshot(projectId));
  await waitFor(() => expect(mapping.current.isSuccess).toBe(true));
  const writes = use(() => ({
    update: useUpdateDesign(projectId),
    link: useAssignDesignTestCases(projectId),
    remove: useBulkDeleteDesigns(projectId),
  })).current;

  const version = () => {
    const { data } = mapping.current;
    if (!data) throw new Error('Expected a mapping');
    return data.snapshotVersion;
  };
  return {
    ...{ projectId, list, welcome, writes, version },
    rename: (seen: Design, title: string) => writes.update.mutateAsync({ seen, change: { title } }),
    filterByTag: async () => {
      const filtered = use(() => useMappingSnapshot(projectId, { tagIds: [tag.id] }));
      await waitFor(() => expect(filtered.current.data?.designs).toHaveLength(1));
    },
    remove: async ({ id }: Design) => {
      const { designGraphVersion } = requireData((await fetchDesignDeleteImpact(projectId, [id])).data);
      return writes.remove.mutateAsync({
        designIds: [id],
        expectedVersion: version(),
        expectedDesignGraphVersion: designGraphVersion,
      });
    },
  };
}

type Page = Awaited<ReturnType<typeof openDesigns>>;

const deletions: [string, 'accepted' | 'refused', (page: Page) => Promise<unknown>][] = [
  [
    'that a colleague has changed unseen',
    'refused',
    async ({ projectId, list, welcome, rename, filterByTag }) => {
      await rename(list, 'Choose the night');
      const { id, updatedAt: expectedUpdatedAt } = welcome;
      const change = { projectId, description: 'For guests', expectedUpdatedAt };
      expect((await control.as('seoyeon', 'PATCH', `/api/designs/${id}`, change)).status).toBe(200);
      await filterByTag();
    },
  ],
  [
    'that a filter had hidden before another was renamed',
    'accepted',
    async ({ list, rename, filterByTag }) => {
      await filterByTag();
      await rename(list, 'Choose the night');
    },
  ],
  [
    'to which a test case has just been linked',
    'accepted',
    async ({ projectId, welcome, writes, version }) => {
      const content = { projectId, title: 'Seat', idempotencyKey: crypto.randomUUID() };
      const { data } = await control.as('seoyeon', 'POST', '/api/testcases', content);
      const testCaseIds = [(data as { id: string }).id];
      const link = { designIds: [welcome.id], testCaseIds, action: 'connect' as const };
      await writes.link.mutateAsync({ ...link, expectedVersion: version() });
    },
  ],
];

test.each(deletions)('the deletion of a design %s is %s', async (_name, outcome, prepare) => {
  const page = await openDesigns();
  await prepare(page);
  const [{ status }] = await Promise.allSettled([page.remove(page.welcome)]);
  expect(status).toBe(outcome === 'accepted' ? 'fulfilled' : 'rejected');
});
