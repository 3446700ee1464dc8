import { queryOptions } from '@tanstack/react-query';
import { inOneForm } from '../../language/one-form.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { wholeProjectQuery } from '../whole-project.ts';
import { replacingShown } from '../writes/shown-snapshots.ts';
import { afterWrites } from '../writes/turns.ts';
import { testCaseKeys } from './test-case-keys.ts';
import type { TestCaseListParams } from './test-case-requests.ts';
import { listNewer } from './test-case-views.ts';

/** Every section and test case of a project. */
export const hierarchyQuery = (projectId: string) =>
  queryOptions({
    queryKey: testCaseKeys.hierarchy(projectId),
    queryFn: replacingShown(
      testCaseKeys.hierarchy(projectId),
      afterWrites({ group: projectId }, async (signal) =>
        requireData((await apiService.fetchTestCaseEditorSnapshot(projectId, signal)).data),
      ),
    ),
    enabled: projectId !== '',
    ...wholeProjectQuery,
  });

/** One test case with its steps; an empty id reads nothing. */
export const testCaseQuery = (id: string, projectId: string) =>
  queryOptions({
    queryKey: testCaseKeys.detail(id, projectId),
    queryFn: async (context) => {
      const read = afterWrites({ group: projectId, recordId: id }, async () =>
        requireData((await apiService.fetchTestCase(id, projectId)).data),
      );
      const testCase = await read(context);
      listNewer(context.client, projectId, testCase);
      return testCase;
    },
    enabled: id !== '' && projectId !== '',
  });

/** One page of the test cases, for those who need not know them all. */
export const testCasePageQuery = (params: TestCaseListParams) =>
  queryOptions({
    queryKey: testCaseKeys.list(params),
    queryFn: afterWrites({ group: params.projectId }, async () => {
      const { projectId, page, size, search = '', excludeTestRunnerId } = params;
      const reply = await apiService.fetchTestCases(
        projectId,
        page,
        size,
        inOneForm(search),
        null,
        excludeTestRunnerId,
      );
      return requireData(reply.data);
    }),
    enabled: params.projectId !== '',
  });
