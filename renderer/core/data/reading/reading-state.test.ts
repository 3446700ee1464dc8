import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { useProject } from '../projects/projects.ts';
import { useTestCaseSections } from '../test-cases/test-case-sections.ts';
import { useTestCaseEditorSnapshot } from '../test-cases/test-cases.ts';
import { readingState } from './reading-state.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

const projectId = (await control.as('seoyeon', 'POST', '/api/projects', emptyProject())).data.id;

test.each([
  ['which the query repeats', 'GET /api/testcases/editor-snapshot', useTestCaseEditorSnapshot],
  ['which the HTTP client repeats', 'GET /api/projects/:id', useProject],
  [
    'which waits for own writes',
    'GET /api/testcasesections',
    (id: string) => useTestCaseSections({ projectId: id }),
  ],
])('a screen learns of the first failure of a reading %s', async (_name, route, useReading) => {
  const recover = control.fail(route, 503, 'api.error.default');
  const { use } = openSession();
  expect(use(() => readingState<object>(useReading(''))).current).toEqual({ status: 'idle' });

  const reading = use(() => readingState<object>(useReading(projectId)));
  expect(reading.current.status).toBe('loading');
  await waitFor(() => expect(reading.current.status).not.toBe('loading'));
  expect(reading.current).toMatchObject({ status: 'failing', reason: { status: 503 } });
  recover();
  await waitFor(() => expect(reading.current.status).toBe('there'));
});
