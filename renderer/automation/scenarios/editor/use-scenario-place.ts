import { useDesktopEditorSnapshot, useDesktopTestCase } from '../../../core/data/desktop-queries.ts';
import { useMobileApps } from '../../../core/data/mobile-apps/use-mobile-apps.ts';
import { useProjectPermission } from '../../../core/data/projects/project-permission.ts';
import type { ScenarioDraft } from '../../../core/data/scenarios/scenario-draft.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';

/** For what a scenario is written, and what this user may do there. */
export function useScenarioPlace({
  projectId,
  testCaseId,
  appId,
}: Pick<ScenarioDraft, 'projectId' | 'testCaseId' | 'appId'>) {
  const isOnline = useOnlineStatus();
  const access = useProjectPermission(projectId);
  const snapshot = useDesktopEditorSnapshot(projectId, isOnline);
  const testCase = useDesktopTestCase(projectId, testCaseId, isOnline);
  const apps = useMobileApps(projectId, isOnline);
  const app = apps.data?.find(({ id }) => id === appId);
  return {
    access,
    snapshot,
    testCase,
    apps,
    app,
    /** Scenarios can be saved here. */
    isReady: access.canAuthor && testCase.isSuccess && apps.isSuccess && app !== undefined,
  };
}

export type ScenarioPlace = ReturnType<typeof useScenarioPlace>;
