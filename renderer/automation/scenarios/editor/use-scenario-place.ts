import { accessRefusal } from '../../../core/data/designs/flow-chart-snapshots.ts';
import { useMobileApps } from '../../../core/data/mobile-apps/use-mobile-apps.ts';
import { useProjectPermission } from '../../../core/data/projects/project-permission.ts';
import { useDesktopQuery } from '../../../core/data/reading/use-desktop-query.ts';
import type { ScenarioDraft } from '../../../core/data/scenarios/scenario-draft.ts';
import { hierarchyQuery, testCaseQuery } from '../../../core/data/test-cases/test-case-queries.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';

/** The project, test case and app that a scenario is written for, and what this user may do there. */
export function useScenarioPlace({
  projectId,
  testCaseId,
  appId,
}: Pick<ScenarioDraft, 'projectId' | 'testCaseId' | 'appId'>) {
  const isOnline = useOnlineStatus();
  const access = useProjectPermission(projectId);
  const snapshot = useDesktopQuery(hierarchyQuery(projectId), isOnline);
  const testCase = useDesktopQuery(testCaseQuery(testCaseId, projectId), isOnline);
  const apps = useMobileApps(projectId, isOnline);
  const app = apps.data?.find(({ id }) => id === appId);
  return {
    access,
    snapshot,
    testCase,
    apps,
    app,
    /** Scenarios can be saved here. A service that fails for a moment changes nothing, or it would end a capture. */
    isReady:
      access.canAuthor && testCase.data !== undefined && !accessRefusal(testCase.error) && app !== undefined,
  };
}

export type ScenarioPlace = ReturnType<typeof useScenarioPlace>;
