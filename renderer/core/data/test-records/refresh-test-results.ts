import type { QueryClient } from '@tanstack/react-query';
import type { DesktopScope } from '../../transport/desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { milestoneKeys, testPlanKeys, testRecordKeys, testRunnerKeys } from '../milestones/milestone-keys.ts';
import { desktopQueryKeys } from '../query-keys.ts';

/** The cache keys of everything that shows test results, of whichever project. */
export const testResultKeys = [
  milestoneKeys.all,
  testPlanKeys.all,
  testRunnerKeys.all,
  testRecordKeys.all,
  testRecordKeys.stepResults,
  testRecordKeys.memos,
];

/** Has everything read again that shows what was tested, as runs may have changed it. */
export const refreshTestResults = (client: QueryClient, scope: DesktopScope): Promise<void> =>
  invalidate(client, desktopQueryKeys.root(scope), ...testResultKeys);
