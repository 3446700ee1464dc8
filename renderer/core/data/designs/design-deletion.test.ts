import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import type { TestCase } from '../test-cases/test-case-records.ts';
import { addDesign } from './add-design.fixture.ts';
import { fetchDesignDeleteImpact, useBulkDeleteDesigns } from './design-deletion.ts';
import { useDesignLayoutSaver } from './design-layout-saver.ts';
import type { Design } from './design-records.ts';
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
  const list = await addDesign(projectId, 'List', [tag.id]);
  const welcome = await addDesign(projectId, 'Welcome');
  const elsewhere = async <Data>(method: string, path: string, body: object) => {
    const { status, data } = await control.as('seoyeon', method, path, { projectId, ...body });
    expect(status).toBe(200);
    return data as Data;
  };
  const seat = await elsewhere<TestCase>('POST', '/api/testcases', {
    title: 'Seat',
    testCaseSectionId: null,
  });
  const { use } = openSession();
  const mapping = use(() => useMappingSnapshot(projectId));
  await waitFor(() => expect(mapping.current.isSuccess).toBe(true));
  const writes = use(() => ({
    update: useUpdateDesign(projectId),
    link: useAssignDesignTestCases(projectId),
    remove: useBulkDeleteDesigns(projectId),
    move: useDesignLayoutSaver(projectId),
  })).current;

  const shown = () => {
    const { data } = mapping.current;
    if (!data) throw new Error('Expected a mapping');
    return data;
  };
  const version = () => shown().snapshotVersion;
  return {
    ...{ list, welcome, seat, elsewhere },
    addElsewhere: () => addDesign(projectId, 'Arrivals'),
    link: () =>
      writes.link.mutateAsync({
        ...{ designIds: [welcome.id], testCaseIds: [seat.id], action: 'connect' },
        expectedVersion: version(),
      }),
    /** On a service that counts a move as a change of the design. */
    move: (seen: Design) => {
      const stored = control.records.designs.find(seen.id);
      if (stored) control.records.designs.change(stored, {});
      const { workspaceRevision } = shown();
      return writes.move.mutateAsync({ seen, change: { canvasX: 10, canvasY: 0 }, workspaceRevision });
    },
    rename: (seen: Design, title: string) => writes.update.mutateAsync({ seen, change: { title } }),
    filterByTag: async () => {
      const filtered = use(() => useMappingSnapshot(projectId, { tagIds: [tag.id] }));
      await waitFor(() => expect(filtered.current.data?.designs).toHaveLength(1));
      return () => filtered.current.data?.designs;
    },
    /** Opens the question; the answer confirms it. */
    ask: async ({ id }: Design) => {
      const { impact, designGraphVersion } = requireData(
        (await fetchDesignDeleteImpact(projectId, [id])).data,
      );
      const versions = { expectedVersion: version(), expectedDesignGraphVersion: designGraphVersion };
      return () => writes.remove.mutateAsync({ designIds: [id], impact, ...versions });
    },
  };
}

type Page = Awaited<ReturnType<typeof openDesigns>>;

const describeElsewhere = ({ welcome, elsewhere }: Page) =>
  elsewhere('PATCH', `/api/designs/${welcome.id}`, {
    description: 'For guests',
    expectedUpdatedAt: welcome.updatedAt,
  });

type Steps = { before?: (page: Page) => Promise<unknown>; meanwhile?: (page: Page) => Promise<unknown> };

const deletions: [string, 'accepted' | 'refused', Steps][] = [
  [
    'that a colleague has changed, and a filter hides for a moment,',
    'refused',
    {
      before: async (page) => {
        await page.rename(page.list, 'Choose the night');
        await describeElsewhere(page);
        await page.filterByTag();
      },
    },
  ],
  ['that a colleague changes while the question is open', 'refused', { meanwhile: describeElsewhere }],
  [
    'that a filter had hidden before another was renamed',
    'accepted',
    {
      before: async ({ list, rename, filterByTag }) => {
        await filterByTag();
        await rename(list, 'Choose the night');
      },
    },
  ],
  ['that was just moved', 'accepted', { before: ({ welcome, move }) => move(welcome) }],
  [
    'whose move is still being stored',
    'accepted',
    {
      meanwhile: async ({ welcome, move }) => {
        const route = `PATCH /api/designs/${welcome.id}`;
        control.delay(route, 50);
        void move(welcome);
        await waitFor(() => expect(control.requests(route)).toHaveLength(1));
      },
    },
  ],
  [
    'that a colleague has changed before it was moved',
    'refused',
    {
      before: async (page) => {
        await describeElsewhere(page);
        await page.move(page.welcome);
      },
    },
  ],
  ['while a colleague adds another', 'accepted', { meanwhile: ({ addElsewhere }) => addElsewhere() }],
  [
    'whose test case was just linked, and is renamed by a colleague,',
    'accepted',
    {
      before: ({ link }) => link(),
      meanwhile: ({ seat, elsewhere }) =>
        elsewhere('PATCH', `/api/testcases/${seat.id}`, {
          title: 'Window seat',
          expectedUpdatedAt: seat.updatedAt,
        }),
    },
  ],
];

test.each(deletions)('the deletion of a design %s is %s', async (_name, outcome, { before, meanwhile }) => {
  const page = await openDesigns();
  await before?.(page);
  const confirm = await page.ask(page.welcome);
  await meanwhile?.(page);
  const [{ status }] = await Promise.allSettled([confirm()]);
  expect(status).toBe(outcome === 'accepted' ? 'fulfilled' : 'rejected');
});

test('designs under a filter are no older than the version with which they can be deleted', async () => {
  const { list, elsewhere, filterByTag, link } = await openDesigns();
  const shown = await filterByTag();
  const change = { title: 'Choose the night', expectedUpdatedAt: list.updatedAt };
  await elsewhere('PATCH', `/api/designs/${list.id}`, change);
  await link();
  await waitFor(() => expect(shown()).toMatchObject([{ title: change.title }]));
});
