import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../session/page-session.fixture.tsx';
import type { Design } from './designs/design-records.ts';
import { useDesign, useUpdateDesign } from './designs/designs.ts';
import { useMappingSnapshot } from './designs/mapping.ts';
import type { Rule } from './designs/rule-records.ts';
import { useDeleteRule, useUpdateRule } from './designs/rules.ts';
import { type Tag, useProjectTags, useTagMutations } from './designs/tags.ts';
import { useUpdateMilestone } from './milestones/change-milestone.ts';
import type { Milestone, TestPlan, TestRunner } from './milestones/milestone-records.ts';
import { useMilestone } from './milestones/milestones.ts';
import { useTestPlan, useUpdateTestPlan } from './milestones/test-plans.ts';
import { useTestRunner, useUpdateTestRunner } from './milestones/test-runners.ts';
import type { Project } from './projects/project-records.ts';
import { useProject, useUpdateProject } from './projects/projects.ts';
import type { MappingVersion } from './version-tokens.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

async function send<Data>(method: string, path: string, body: object): Promise<Data> {
  const { status, data } = await control.as('seoyeon', method, path, body);
  expect(status).toBe(200);
  return data;
}

const create = <Data>(path: string, body: object) =>
  send<Data>('POST', path, { ...body, idempotencyKey: crypto.randomUUID() });

const { id: projectId } = await create<{ id: string }>('/api/projects', emptyProject());
const { tag } = await send<{ tag: Tag }>('POST', `/api/projects/${projectId}/tags`, { name: 'Login' });
const text = { projectId, title: 'Spring', description: '' };
const days = { startDate: null, endDate: null };
const milestone = await create<Milestone>('/api/milestones', { ...text, ...days, status: 'PENDING' });
const plan = await create<TestPlan>('/api/test-plans', {
  ...text,
  milestoneId: milestone.id,
  platform: 'WEB',
});
const runner = await create<TestRunner>('/api/test-runners', {
  ...{ projectId, testPlanId: plan.id, name: 'First', description: '' },
});

const rule = await create<Rule>('/api/rules', { projectId, description: 'Seats are free' });
const design = await create<Design>('/api/designs', {
  ...{ projectId, title: 'Seats', description: null, tagIds: [], imageUrl: null, imageKey: null },
});

type Shown = Tag & Milestone & TestPlan & TestRunner & Rule & Design & Project;
type Write = { mutateAsync: (variables: never) => Promise<unknown> };

const records: [string, string, object, () => { data?: unknown }, () => Write, (shown: Shown) => object][] = [
  [
    'runner',
    `/api/test-runners/${runner.id}?projectId=${projectId}`,
    { name: 'Second', managerId: null, expectedUpdatedAt: runner.updatedAt },
    () => useTestRunner(runner.id, projectId),
    () => useUpdateTestRunner(),
    (seen) => ({ seen, change: { name: 'Third' } }),
  ],
  [
    'plan',
    `/api/test-plans/${plan.id}?projectId=${projectId}`,
    { title: 'Summer', description: '', platform: 'WEB', expectedUpdatedAt: plan.updatedAt },
    () => useTestPlan(plan.id, projectId),
    () => useUpdateTestPlan(),
    (seen) => ({ seen, change: { title: 'Autumn' } }),
  ],
  [
    'milestone',
    `/api/milestones/${milestone.id}?projectId=${projectId}`,
    { status: 'TESTING', expectedStatus: 'PENDING' },
    () => useMilestone(milestone.id, projectId),
    () => useUpdateMilestone(),
    (seen) => ({ seen, change: { status: 'DROP' } }),
  ],
  [
    'tag',
    `/api/projects/${projectId}/tags/${tag.id}`,
    { name: 'Payment', expectedUpdatedAt: tag.updatedAt },
    () => ({ data: useProjectTags(projectId).data?.[0] }),
    () => useTagMutations(projectId).update,
    (seen) => ({ seen, change: { name: 'Refund' } }),
  ],
  [
    'rule',
    `/api/rules/${rule.id}`,
    { projectId, description: 'Seats are paid', expectedUpdatedAt: rule.updatedAt },
    () => ({ data: useMappingSnapshot(projectId).data?.rules[0] }),
    () => useUpdateRule(projectId),
    (seen) => ({ seen, change: { description: 'Any seat' } }),
  ],
  [
    'design',
    `/api/designs/${design.id}`,
    { projectId, title: 'Rows', expectedUpdatedAt: design.updatedAt },
    () => useDesign(design.id, projectId),
    () => useUpdateDesign(projectId),
    (seen) => ({ seen, change: { title: 'Cabin' } }),
  ],
  [
    'project',
    `/api/projects/${projectId}`,
    { title: 'Trains' },
    () => useProject(projectId),
    () => useUpdateProject(),
    (seen) => ({ seen, change: { title: 'Ferries' } }),
  ],
];

test.each(records)(
  'a %s that somebody else has changed is shown anew after a refusal, and own quick changes are all taken',
  async (_name, path, changeElsewhere, read, write, change) => {
    const { use } = openSession();
    const view = use(read);
    await waitFor(() => expect(view.current.data).toBeDefined());
    const outdated = view.current.data;
    await send('PATCH', path, changeElsewhere);

    const update = use(write);
    const ask = () => update.current.mutateAsync(change(view.current.data as Shown) as never);
    await expect(ask()).rejects.toThrow();
    await waitFor(() => expect(view.current.data).not.toEqual(outdated));
    await Promise.all([ask(), ask()]);
  },
);

test('rules that are deleted in quick succession all go, but none that somebody else has changed unseen', async () => {
  const ids: string[] = [];
  for (const description of ['Window', 'Aisle', 'Table']) {
    ids.push((await create<Rule>('/api/rules', { projectId, description })).id);
  }
  const [first, second, third] = ids as [string, string, string];
  const { use } = openSession();
  const mapping = use(() => useMappingSnapshot(projectId));
  await waitFor(() => expect(mapping.current.isSuccess).toBe(true));
  const { rules = [], snapshotVersion } = mapping.current.data ?? {};
  const expectedVersion = snapshotVersion as MappingVersion;
  const remove = use(() => useDeleteRule(projectId));
  await Promise.all([first, second].map((id) => remove.current.mutateAsync({ id, expectedVersion })));

  const expectedUpdatedAt = rules.find(({ id }) => id === third)?.updatedAt;
  await send('PATCH', `/api/rules/${third}`, { projectId, description: 'New', expectedUpdatedAt });
  await expect(remove.current.mutateAsync({ id: third, expectedVersion })).rejects.toThrow();
});
