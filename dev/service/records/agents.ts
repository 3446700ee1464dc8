import type { AndroidAppBuild } from '../../../shared/contracts/devices/android-app-build.ts';
import type { InspectorMappingTarget } from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import type { Row, TableRules } from '../core/table.ts';

/** Typed by the desktop for its user, to make this computer an agent for some projects. */
export type ConnectionCode = Row & { code: string; userId: string; projectIds: string[]; expiresAt: string };

/** A computer that runs mobile tests for its owner. */
export type Agent = Row & {
  userId: string;
  token: string;
  name: string;
  os: string;
  appVersion: string;
  allowedProjects: string[];
  revoked: boolean;
};

export type AgentDevice = Row & {
  agentId: string;
  deviceKey: string;
  platform: 'ANDROID' | 'IOS';
  status: 'READY' | 'BUSY' | 'DISCONNECTED' | 'UNAUTHORIZED';
  isRealDevice: boolean;
  model?: string;
  platformVersion?: string;
  activeAttemptId: string | null;
};

/** Leave to hold a device, until it runs out. */
export type InspectLease = Row & {
  projectId: string;
  agentId: string;
  deviceId: string;
  userId: string;
  expiresAt: string;
};

export type MobileApp = Row & {
  projectId: string;
  name: string;
  platform: 'ANDROID' | 'IOS';
  appIdentifier: string;
  launchActivity: string | null;
};

/** Elements of one app build that scenarios may use; never changed, a larger one takes its place. */
export type ScenarioMapping = Row & {
  projectId: string;
  appId: string;
  agentId: string;
  appBuild: AndroidAppBuild;
  targets: InspectorMappingTarget[];
  capturedAt: string;
  expiresAt: string;
};

export const connectionCodes: TableRules<ConnectionCode> = { prefix: 'cco', belongsTo: { userId: 'users' } };
export const agents: TableRules<Agent> = {
  prefix: 'agt',
  belongsTo: { userId: 'users' },
  indexed: ['token'],
};
export const agentDevices: TableRules<AgentDevice> = { prefix: 'dev', belongsTo: { agentId: 'agents' } };
export const inspectLeases: TableRules<InspectLease> = {
  prefix: 'lea',
  belongsTo: { projectId: 'projects', agentId: 'agents', deviceId: 'agentDevices' },
};
export const mobileApps: TableRules<MobileApp> = {
  prefix: 'app',
  belongsTo: { projectId: 'projects' },
  stale: 'api.error.mobileApp.versionConflict',
};
export const scenarioMappings: TableRules<ScenarioMapping> = {
  prefix: 'map',
  belongsTo: { projectId: 'projects', appId: 'mobileApps', agentId: 'agents' },
};
