import { executionTargetFor } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { desktopApiService } from '../../core/data/api-service.ts';
import type { MilestoneTestcaseRecord, TestPlatform } from '../../core/data/milestones/milestone-records.ts';
import { mobileAutomationApi } from '../../core/data/mobile-runs/mobile-automation-api.ts';
import type { ScenarioVersion } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { getValidationState } from '../../core/data/scenario-authoring/validation-requests.ts';
import { repeatPassing } from '../../core/data/writes/repeat-passing.ts';
import { requireData } from '../../core/transport/require-data.ts';

/** A record with the versions that it can be run with, the newest first. */
export type BatchPlanEntry = { record: MilestoneTestcaseRecord; versions: ScenarioVersion[] };

const pageSize = 100;

/**
 * Finds out what a runner's records can be run with on a platform, in the runner's own order. With many records, each
 * plan would meet some passing failure of the service, so the readings are repeated.
 */
export const RunnerBatchPlanner = {
  async prepare(
    projectId: string,
    runnerId: string,
    platform: TestPlatform,
    signal: AbortSignal,
  ): Promise<BatchPlanEntry[]> {
    const project = requireData((await repeatPassing(() => desktopApiService.fetchProject(projectId))).data);
    const appId = executionTargetFor(project, platform);
    const plan: BatchPlanEntry[] = [];
    for (const record of await readRecords(projectId, runnerId, signal)) {
      signal.throwIfAborted();
      if (record.testRunnerId !== runnerId) throw new Error('Runner mismatch');
      const versions = await repeatPassing(() => mobileAutomationApi.versions(projectId, record.testCaseId));
      const isEligible = ({ definition, runEligibility, ...version }: ScenarioVersion) =>
        version.projectId === projectId &&
        version.testCaseId === record.testCaseId &&
        definition.platform.toUpperCase() === platform &&
        definition.appId === appId &&
        runEligibility?.canRun === true;
      const newestFirst = versions
        .filter(isEligible)
        .toSorted((one, other) => other.versionNumber - one.versionNumber);
      plan.push({ record, versions: await keepRepeatable(projectId, newestFirst, signal) });
    }
    return plan;
  },
};

/** Of the versions that belong to a certain build, the service repeats only the one that a person has chosen. */
async function keepRepeatable(
  projectId: string,
  versions: ScenarioVersion[],
  signal: AbortSignal,
): Promise<ScenarioVersion[]> {
  const kept: ScenarioVersion[] = [];
  let isChosenFound = false;
  for (const version of versions) {
    if (version.definition.protocolVersion === 1) kept.push(version);
    else if (!isChosenFound) {
      const { repeatEligibility } = await repeatPassing(() =>
        getValidationState(projectId, version.id, signal),
      );
      isChosenFound = repeatEligibility.canRepeat;
      if (isChosenFound) kept.push(version);
    }
  }
  return kept;
}

async function readRecords(
  projectId: string,
  testRunnerId: string,
  signal: AbortSignal,
): Promise<MilestoneTestcaseRecord[]> {
  const readPage = async (page: number) => {
    signal.throwIfAborted();
    const filter = { projectId, testRunnerId, page, size: pageSize };
    return requireData(
      (await repeatPassing(() => desktopApiService.fetchMilestoneTestcaseRecords(filter))).data,
    );
  };
  const { data: records, pagination } = await readPage(1);
  for (let page = 2; page <= pagination.totalPages; page += 1) records.push(...(await readPage(page)).data);
  return records;
}
