import { useQuery } from '@tanstack/react-query';
import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, openSession } from '../../session/page-session.fixture.tsx';
import { testCasePageQuery } from '../test-cases/test-case-queries.ts';
import { useDesktopQuery } from './use-desktop-query.ts';

const service = await startService();
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

test('a desktop screen learns of a failure from the first request, and of what others read after it', async () => {
  const route = 'GET /api/testcases';
  const page = testCasePageQuery({ projectId: 'prj_dalmuri', page: 1, size: 1 });
  const { use } = openSession();
  const off = use(() => useDesktopQuery(page, false));
  expect(off.current.fetchStatus).toBe('idle');

  control.fail(route, 503, undefined, { times: 1 });
  const reading = use(() => useDesktopQuery(page, true));
  await waitFor(() => expect(reading.current.isFetched).toBe(true));
  expect(control.requests(route).map(({ status }) => status)).toEqual([503]);

  use(() => useQuery(page));
  await waitFor(() => expect(reading.current.data?.data).toHaveLength(1));
});
