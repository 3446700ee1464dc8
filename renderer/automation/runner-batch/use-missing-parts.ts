import { executionTargetFor } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { platforms } from '../../core/controls/platforms/platforms.tsx';
import type { TestPlatform } from '../../core/data/milestones/milestone-records.ts';
import { useMobileApps } from '../../core/data/mobile-apps/use-mobile-apps.ts';
import { useScenarioVersions } from '../../core/data/mobile-runs/use-automation-runs.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { useTestCase } from '../../core/data/test-cases/test-cases.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { offerApps, offerVersions } from '../runs/preparation/run-offers.ts';

/**
 * What a test case needs to run: on a device an app to test, its registration, and a scenario for it, and on a site a
 * runner.
 */
export type RunPart = 'target' | 'app' | 'scenario' | 'runner';

/** What a test case lacks before it can run, and what else leads on if it may be meant for another platform. */
export function useMissingParts(project: Project | undefined, testCaseId: string): RunPart[] {
  const { data: testCase } = useTestCase(testCaseId, project?.id ?? '');
  const missing = useMissingForDevice(project, testCaseId);
  if (!project || !missing) return [];
  const targets = platforms.filter((platform) => executionTargetFor(project, platform));
  return withRunner(missing, targets, testCase?.platform ?? []);
}

/** Leads test cases of a site to a runner, as they need nothing that devices do, and those that may be of one to both. */
export function withRunner(
  missing: RunPart,
  targets: readonly TestPlatform[],
  named: readonly string[],
): RunPart[] {
  const own = platforms.filter((platform) => named.includes(platform));
  const tested = own.length > 0 ? own : targets;
  const isForSite = tested.includes('WEB');
  if (isForSite && tested.length === 1) return ['runner'];
  // Web tests run without a target, so a project that has none may be one of a site.
  if (missing === 'target') return targets.includes('WEB') ? ['runner', missing] : [missing, 'runner'];
  return isForSite ? [missing, 'runner'] : [missing];
}

/** The first part that is certainly missing on devices. */
function useMissingForDevice(project: Project | undefined, testCaseId: string): RunPart | undefined {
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
