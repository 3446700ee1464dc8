import { useDesktopQuery } from '../reading/use-desktop-query.ts';
import { recordPageQuery } from './test-records.ts';

/** A runner's records of one test case. */
export function useCaseRecords(
  projectId: string,
  testRunnerId: string,
  testCaseId: string,
  page: number,
  enabled: boolean,
) {
  return useDesktopQuery(
    recordPageQuery({ projectId, testRunnerId, testCaseId, page, size: 20 }),
    enabled && testRunnerId !== '' && testCaseId !== '',
  );
}
