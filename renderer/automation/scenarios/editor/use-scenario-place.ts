import { useDesktopEditorSnapshot, useDesktopTestCase } from '../../../core/data/desktop-queries.ts';
import { useMobileApps } from '../../../core/data/mobile-apps/use-mobile-apps.ts';
import { useManagedProject } from '../../../core/data/projects/use-managed-project.ts';
import type { ScenarioDraft } from '../../../core/data/scenarios/scenario-draft.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';

/** For what a scenario is written, and what this user may do there. */
export function useScenarioPlace({
  projectId,
  testCaseId,
  appId,
}: Pick<ScenarioDraft, 'projectId' | 'testCaseId' | 'appId'>) {
  const isOnline = useOnlineStatus();
  const access = useManagedProject(projectId, isOnline);
  const snapshot = useDesktopEditorSnapshot(projectId, isOnline);
  const testCase = useDesktopTestCase(projectId, testCaseId, isOnline);
  const apps = useMobileApps(projectId, isOnline);
  const app = apps.data?.find(({ id }) => id === appId);
  const isReady =
    isOnline &&
    access.project.isSuccess &&
    access.isActive &&
    testCase.isSuccess &&
    apps.isSuccess &&
    app !== undefined;
  return {
    access,
    snapshot,
    testCase,
    apps,
    app,
    /** Scenarios can be saved here. */
    isReady,
    mayManageSecrets: access.canWrite,
    mayAuthor: isReady && access.canWrite,
  };
}

export type ScenarioPlace = ReturnType<typeof useScenarioPlace>;
