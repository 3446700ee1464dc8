import { QueryClient } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { apiService } from '../api-service.ts';
import { runnerRecordsQuery } from './runner-records.ts';

test('no record is missed when colleagues remove others between two pages', async () => {
  let ids = Array.from({ length: 950 }, (_, index) => `r${index}`);
  vi.spyOn(apiService, 'fetchMilestoneTestcaseRecords').mockImplementation(
    async ({ page = 1, size = 100 }) => {
      if (page === 2) ids = ids.filter((id) => id !== 'r0');
      if (page === 9) ids = ids.filter((id) => !/^r2\d\d$/.test(id));
      const data = ids.slice((page - 1) * size, page * size).map((id) => ({ id, updatedAt: '' }));
      const totalPages = Math.ceil(ids.length / size);
      const pagination = { page, totalPages, hasNext: page < totalPages };
      return { success: true, data: { data, total: ids.length, pagination } } as never;
    },
  );
  const { data } = await new QueryClient().fetchQuery(runnerRecordsQuery('p1', 'runner'));
  const read = new Set(data.map(({ id }) => id));
  expect(ids.filter((id) => !read.has(id))).toEqual([]);
});
