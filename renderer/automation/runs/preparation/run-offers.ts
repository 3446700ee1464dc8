/*
 * Narrows what was read for a project to what a run can use: first the apps that are the project's
 * target on their platform, then the versions written for the app that is chosen.
 */
import { executionTargetFor } from '../../../../shared/contracts/mobile-runs/execution-targets.ts';
import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import type { Project } from '../../../core/data/projects/project-records.ts';

/** A project tests one app on each platform; the service runs no other. */
export const offerApps = (apps: MobileApp[] = [], project: Project | undefined): MobileApp[] =>
  apps.filter((app) => project && app.appIdentifier === executionTargetFor(project, app.platform));

/**
 * Without an app nothing matches, and the first comparison fails before `app.platform` is read. A
 * definition for `ios` fits an app on `IOS`, as only the definition's side is put in upper case.
 */
export const offerVersions = (versions: ScenarioVersion[] = [], app: MobileApp | undefined) =>
  versions.filter(
    ({ definition }) =>
      definition.appId === app?.appIdentifier && definition.platform.toUpperCase() === app.platform,
  );

/**
 * A missing version or missing eligibility counts as not runnable.
 */
export const isRunnable = (version: ScenarioVersion | undefined) => version?.runEligibility?.canRun === true;
