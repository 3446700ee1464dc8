import type { MobileScenario } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { desktopApiClient } from '../../transport/api-client.ts';
import type { SendRequest } from '../../transport/api-request.ts';
import type { ApiEnvelope } from '../../transport/require-data.ts';
import { serviceCalls } from '../service-calls.ts';
import type { EvidencePage } from './evidence-records.ts';
import type { AgentDevice, MobileRun, MobileRunEntry, ScenarioVersion } from './mobile-run-records.ts';
import { readArtifactContent } from './read-artifact-content.ts';
import type {
  ReflectionPreview,
  ReflectionReply,
  ReflectionRequest,
  ReflectionSelection,
} from './reflection-records.ts';
import { runShapes } from './run-shapes.ts';
import { saveInspectorVersion } from './save-inspector-version.ts';

/** A request that is repeated with the same key gives the same run again. */
type Repeatable = { idempotencyKey: string };

type QueueRequest = Repeatable & {
  projectId: string;
  scenarioVersionId: string;
  purpose?: 'VALIDATION' | 'REGRESSION';
  targetDeviceId: string;
  testRunnerId?: string;
  testCaseRecordId?: string;
};

/** Names what the user saw; a run that has changed since is not repeated. */
type RetryRequest = Repeatable & {
  expectedAttemptId: string | null;
  expectedUpdatedAt: string;
  targetDeviceId: string;
};

type RetryReply = { run: { status: string }; attempt: { id: string; status: string } };

type TrialRequest = Repeatable & {
  projectId: string;
  scenarioVersionId: string;
  targetDeviceId: string;
  stepId: string;
};

export type ScenarioSave = { projectId: string; testCaseId: string; definition: MobileScenario };

/** Mobile tests at the service: what can be run where, its runs, and what they left behind. */
export function createMobileAutomationApi(client: SendRequest) {
  const { get, post } = serviceCalls(client);
  const dataOf = async <Data>(reply: Promise<ApiEnvelope<Data>>) => (await reply).data;
  const base = '/mobile-automation';
  const runPath = (runId: string, action = '') => `${base}/runs/${encodeURIComponent(runId)}${action}`;

  return {
    versions: (projectId: string, testCaseId: string) =>
      dataOf(
        get<ScenarioVersion[]>(`${base}/scenarios`, { projectId, testCaseId }, { shape: runShapes.versions }),
      ),
    saveVersion: (body: ScenarioSave) =>
      dataOf(post<ScenarioVersion>(`${base}/scenarios`, body, { shape: runShapes.version })),
    saveInspectorVersion,
    trial: (body: TrialRequest) =>
      dataOf(post<MobileRun>(`${base}/scenarios/test-step`, body, { shape: runShapes.queued })),

    devices: (projectId: string, agentId: string) =>
      dataOf(
        get<AgentDevice[]>(`${base}/agents/devices`, { projectId, agentId }, { shape: runShapes.devices }),
      ),

    runs: (projectId: string) =>
      dataOf(get<MobileRunEntry[]>(`${base}/runs`, { projectId }, { shape: runShapes.runs })),
    run: (runId: string) => dataOf(get<MobileRun>(runPath(runId), undefined, { shape: runShapes.run })),
    queue: (body: QueueRequest) => dataOf(post<MobileRun>(`${base}/runs`, body, { shape: runShapes.queued })),
    retryRun: ({ runId, body }: { runId: string; body: RetryRequest }) =>
      dataOf(post<RetryReply>(runPath(runId, '/retry'), body, { shape: runShapes.retried })),
    cancel: (runId: string) => dataOf(post<unknown>(runPath(runId, '/cancel'))),

    reflectionPreview: (runId: string, selection: ReflectionSelection) =>
      dataOf(get<ReflectionPreview>(runPath(runId, '/reflect-result'), selection)),
    reflect: (runId: string, body: ReflectionRequest) =>
      dataOf(post<ReflectionReply>(runPath(runId, '/reflect-result'), body)),

    artifacts: (attemptId: string, cursor: string | undefined, signal: AbortSignal) =>
      dataOf(
        get<EvidencePage>(
          `${base}/attempts/${encodeURIComponent(attemptId)}/artifacts`,
          { cursor },
          { signal, shape: runShapes.evidence },
        ),
      ),
    artifactContent: (artifactId: string, signal: AbortSignal) =>
      readArtifactContent(client, artifactId, signal),
  };
}

export type MobileAutomationApi = ReturnType<typeof createMobileAutomationApi>;

export const mobileAutomationApi = createMobileAutomationApi(desktopApiClient);
