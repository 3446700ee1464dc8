import { executionTargetFor } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { useMobileApps } from '../../core/data/mobile-apps/use-mobile-apps.ts';
import { useScenarioVersions } from '../../core/data/mobile-runs/use-automation-runs.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { offerApps, offerVersions } from '../runs/preparation/run-offers.ts';

/** What a test case needs to run on a device: an app to test, its registration, and a scenario for it. */
export type RunPart = 'target' | 'app' | 'scenario';

/** The first of these that is certainly missing. */
export function useMissingPart(project: Project | undefined, testCaseId: string): RunPart | undefined {
  const isOnline = useOnlineStatus();
  const projectId = project?.id ?? '';
  const apps = useMobileApps(projectId, isOnline);
  const versions = useScenarioVersions(projectId, testCaseId, isOnline);
  if (!project) return undefined;
  const hasTarget = executionTargetFor(project, 'ANDROID') ?? executionTargetFor(project, 'IOS');
  if (!hasTarget) return 'target';
  const offered = offerApps(apps.data, project);
  if (apps.data && offered.length === 0) return 'app';
  const isWritten = offered.some((app) => offerVersions(versions.data, app).length > 0);
  return apps.data && versions.data && !isWritten ? 'scenario' : undefined;
}
