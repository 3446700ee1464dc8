import { executionTargetFor } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { desktopApiService } from '../../core/data/api-service.ts';
import type { MilestoneTestcaseRecord, TestPlatform } from '../../core/data/milestones/milestone-records.ts';
import { mobileAutomationApi } from '../../core/data/mobile-runs/mobile-automation-api.ts';
import type { ScenarioVersion } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { getValidationState } from '../../core/data/scenario-authoring/validation-requests.ts';
import { repeatPassing } from '../../core/data/writes/repeat-passing.ts';
import { requireData } from '../../core/transport/require-data.ts';
import { createSlotGate } from '../../core/transport/slot-gate.ts';

/** A record with the versions that it can be run with, the newest first. */
export type BatchPlanEntry = { record: MilestoneTestcaseRecord; versions: ScenarioVersion[] };

const pageSize = 100;
/** One less than the bridge lets through, so that the page can read something else meanwhile. */
const recordsAtOnce = 5;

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
    const records = await readRecords(projectId, runnerId, signal);
    if (records.some(({ testRunnerId }) => testRunnerId !== runnerId)) throw new Error('Runner mismatch');
    const failure = new AbortController();
    const isWanted = AbortSignal.any([signal, failure.signal]);
    const takeSlot = createSlotGate(recordsAtOnce);
    const entries = records.map(async (record): Promise<BatchPlanEntry> => {
      const release = await takeSlot(isWanted);
      const versions = await readVersions(record, { projectId, platform, appId }, isWanted).finally(release);
      return { record, versions };
    });
    return Promise.all(entries).finally(() => failure.abort());
  },
};

type Target = { projectId: string; platform: TestPlatform; appId: string | null };

/** Those that the record can be run with, the newest first. */
async function readVersions(
  { testCaseId }: MilestoneTestcaseRecord,
  { projectId, platform, appId }: Target,
  signal: AbortSignal,
): Promise<ScenarioVersion[]> {
  const versions = await repeatPassing(() => mobileAutomationApi.versions(projectId, testCaseId));
  const isEligible = ({ definition, runEligibility, ...version }: ScenarioVersion) =>
    version.projectId === projectId &&
    version.testCaseId === testCaseId &&
    definition.platform.toUpperCase() === platform &&
    definition.appId === appId &&
    runEligibility?.canRun === true;
  const newestFirst = versions
    .filter(isEligible)
    .toSorted((one, other) => other.versionNumber - one.versionNumber);
  return keepRepeatable(projectId, newestFirst, signal);
}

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
