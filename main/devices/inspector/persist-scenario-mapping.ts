import type { AndroidAppBuild } from '../../../shared/contracts/devices/android-app-build.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import {
  type InspectorMappingTarget,
  MappingSummary,
  type ScenarioMappingRequest,
} from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import { inServiceTime } from '../../../shared/contracts/service-time.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { fetchAsAgent } from '../../core/agent/fetch-as-agent.ts';
import { readData } from '../../core/http/fetch-api.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import type { RegisteredApp } from './find-registered-app.ts';

const requestLimitMs = 5000;

export type MappingSource = {
  credential: ExecutionCredential;
  app: RegisteredApp;
  /** The build that was installed before the app was opened; undefined for an iOS app. */
  build: AndroidAppBuild | undefined;
  readBuild: () => Promise<AndroidAppBuild>;
  leaseId: string;
  assertLease: () => Promise<void>;
  capture: ScreenCapture;
  signal: AbortSignal;
};

/** Tells the service which elements a screen has, as long as both the screen and the app are those of the capture. */
export async function persistScenarioMapping(
  { credential, app, build, capture, signal, ...source }: MappingSource,
  targets: InspectorMappingTarget[],
  baseMappingRef: string | null,
): Promise<MappingSummary> {
  const assertInTime = () => {
    if (Date.now() >= capture.expiresAt) throw new InspectorError('STALE_CAPTURE');
  };
  if (!app.updatedAt || build?.packageName !== app.appIdentifier) throw new InspectorError('STALE_CAPTURE');
  assertInTime();
  await source.assertLease();
  if ((await source.readBuild()).fingerprint !== build.fingerprint) throw new InspectorError('STALE_CAPTURE');
  await source.assertLease();
  assertInTime();

  const body: ScenarioMappingRequest = {
    projectId: app.projectId,
    appId: app.id,
    appRevision: app.updatedAt,
    appBuild: build,
    sessionId: source.leaseId,
    captureRef: capture.captureId,
    capturedAt: inServiceTime(capture.timestamp),
    captureExpiresAt: inServiceTime(capture.expiresAt),
    baseMappingRef,
    targets,
  };
  const response = await fetchAsAgent(credential, 'agents/scenario-mappings', {
    method: 'POST',
    body,
    timeoutMs: requestLimitMs,
    signal,
  });
  if (response.status !== 200) throw new InspectorError('CAPTURE_FAILED');
  const summary = MappingSummary.parse(await readData(response));
  if (summary.projectId !== app.projectId || summary.appId !== app.id) {
    throw new InspectorError('SESSION_REQUIRED');
  }
  return summary;
}
