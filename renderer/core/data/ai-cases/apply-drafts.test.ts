import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { apiService } from '../api-service.ts';
import { useTestCaseEditorSnapshot } from '../test-cases/test-cases.ts';
import { useApplyAiTestCaseDrafts } from './apply-drafts.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

const route = 'POST /api/projects/:id/ai-testcase-drafts/apply';
const reading = 'GET /api/testcases/editor-snapshot';
const draft = (title: string) => ({ id: title, title, description: ' ', steps: [] });

test('drafts are stored once, although the reply is lost and the test cases cannot be read at first', async () => {
  const { id: projectId } = (await apiService.createProject(emptyProject())).data;
  await apiService.createTestCase({ projectId, title: 'Pay', testCaseSectionId: null });
  const { use } = openSession();
  const tree = use(() => useTestCaseEditorSnapshot(projectId));
  await waitFor(() => expect(tree.current.isSuccess).toBe(true));
  const apply = use(() => useApplyAiTestCaseDrafts(projectId));
  const send = (...titles: string[]) => {
    const expectedVersion = tree.current.data?.snapshotVersion;
    if (!expectedVersion) throw new Error('The test cases have not been read.');
    return apply.current.mutateAsync({
      expectedVersion,
      testCaseSectionId: null,
      drafts: titles.map(draft),
    });
  };
  const titles = () => control.records.testCases.where({ projectId }).values('title');

  control.loseReply(route, { times: 1 });
  expect((await send('Pay', 'Refund')).createdCount).toBe(2);
  expect(titles()).toEqual(['Pay', 'Refund']);
  await waitFor(() => expect(tree.current.data?.testCases).toHaveLength(3));

  control.loseReply(route, { times: 1 });
  const readable = control.fail(reading, 400);
  await expect(send('Sail')).rejects.toThrow();
  await expect(send('Sail', 'Land')).rejects.toThrow();
  readable();
  await tree.current.refetch();
  // The first attempt had worked, so its draft is the answer although more are chosen by now.
  expect((await send('Sail', 'Land')).drafts).toEqual([draft('Sail')]);
  expect((await send('Land')).createdCount).toBe(1);
  expect(control.records.testCases.where({ projectId }).count()).toBe(5);
  expect(control.requests(route)).toHaveLength(3);

  const endRefusals = control.fail(route, 409, 'api.error.aiDraftApply.version');
  await expect(send('Sink')).rejects.toThrow();
  endRefusals();
  await send('Sink');
  expect(control.requests(route)).toHaveLength(5);
});
