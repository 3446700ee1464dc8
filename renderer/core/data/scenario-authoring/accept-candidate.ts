import { isRefusedByService } from '../../transport/is-refused-by-service.ts';
import { mobileAutomationApi } from '../mobile-runs/mobile-automation-api.ts';
import type { ScenarioVersion } from '../mobile-runs/mobile-run-records.ts';
import type { AcceptRequest } from './generation-records.ts';
import { acceptScenarioGeneration, getScenarioGeneration } from './generation-requests.ts';

/** Saves a candidate as a version. If only the reply is lost, the saved version is looked up. */
export async function acceptCandidate(testCaseId: string, request: AcceptRequest): Promise<ScenarioVersion> {
  try {
    return await acceptScenarioGeneration(request);
  } catch (error) {
    const version = isRefusedByService(error)
      ? undefined
      : await findSavedVersion(testCaseId, request).catch(() => undefined);
    if (!version) throw error;
    return version;
  }
}

async function findSavedVersion(testCaseId: string, { projectId, generationId }: AcceptRequest) {
  const { status, executionHistory } = await getScenarioGeneration(projectId, generationId);
  if (status !== 'ACCEPTED') return undefined;
  const versions = await mobileAutomationApi.versions(projectId, testCaseId);
  return versions.find(({ versionNumber }) => versionNumber === executionHistory?.versionNumber);
}
