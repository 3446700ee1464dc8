import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/host/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from './page-session.fixture.tsx';
import { readingState } from './reading-state.ts';
import { useTestCaseEditorSnapshot } from './test-cases/test-cases.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

test('a screen learns of the first failure while the reading goes on', async () => {
  const { data: project } = await control.as('seoyeon', 'POST', '/api/projects', emptyProject());
  const path = 'GET /api/testcases/editor-snapshot';
  const recover = control.fail(path, 503, 'api.error.default');
  const { use } = openSession();
  expect(use(() => readingState(useTestCaseEditorSnapshot(''))).current).toEqual({ status: 'idle' });

  const reading = use(() => readingState(useTestCaseEditorSnapshot(project.id)));
  expect(reading.current.status).toBe('loading');
  await waitFor(() => expect(reading.current.status).not.toBe('loading'));
  expect(reading.current).toMatchObject({ status: 'failing', reason: { response: { status: 503 } } });
  recover();
  await waitFor(() => expect(reading.current).toMatchObject({ status: 'there', data: { testCases: [] } }), {
    timeout: 60_000,
  });
});
