/*
 * Starts discovery runs and lets members of a project read them. A start first looks for a run
 * with the same idempotency key, then checks model, agent and phone, and only then adds the run
 * and its first event. The reading routes find a run by key or id, and page through its events.
 * `selectionOf` and `reservationOf` shape a stored run for replies and are also used when a run is
 * recovered or checked.
 */
import { DISCOVERY_CONTRACT_VERSION } from '../../../../../shared/contracts/discovery/discovery-capabilities.ts';
import {
  DiscoveryEventsPage,
  DiscoveryEventsQuery,
} from '../../../../../shared/contracts/discovery/discovery-events.ts';
import {
  DiscoveryReservation,
  DiscoveryReservationRequest,
  StartLookupReply,
  StartLookupRequest,
} from '../../../../../shared/contracts/discovery/discovery-reservation.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { Answer, get, post, type Route } from '../../../core/routes.ts';
import type { Agent, AgentDevice } from '../../../records/agents.ts';
import type { DiscoveryRun } from '../../../records/discovery.ts';
import type { User } from '../../../records/people.ts';
import type { Records } from '../../../records/records.ts';
import { numeric, pageAfter } from './event-page.ts';
import { model, mustBeProven } from './models.ts';
import { mustBeFree, reservedHold } from './phone-hold.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { projectPath, reading, runOf, writing } from './run-routes.ts';
import { beginEpoch, isOver, type RunStore, summaryOf, tell } from './run-state.ts';

const runs = `${projectPath}/runs` as const;
/**
 * Stored with each new run and part of its `configurationHash`, so changing it changes the hash of
 * later runs but not of those already stored.
 */
const promptVersion = 'explorer-7';

/** How a run begins, and how everybody in its project follows it. */
export const reservationRoutes: Route[] = [
  post(runs, { ...writing, body: DiscoveryReservationRequest }, (call) => {
    const { project, user, body, db, clock } = call;
    const { idempotencyKey, agentId, packageSnapshot, selectedModel, probeId } = body;
    // Covers the whole body, so a repeated key can be told apart from a key reused for a different
    // start.
    const startHash = contentHash(body);
    const known = startedRun(db, { projectId: project.id, userId: user.id, idempotencyKey });
    // Has to come before the checks below: a repeated start must get its run back even if the
    // phone is now held by that very run or the model would no longer pass.
    if (known) {
      if (known.startHash !== startHash) refuseDiscovery('VERSION_CONFLICT');
      return reservationOf(call, known, false);
    }
    if (selectedModel !== model.id) refuseDiscovery('MODEL_UNSUPPORTED', 'selectedModel');
    mustBeProven(db, clock, { projectId: project.id, userId: user.id, model: selectedModel, probeId });
    const device = ownDevice(db, user, project.id, body);
    // Must precede `mustBeFree`, because ending the user's earlier runs is what clears their holds
    // on this phone.
    if (body.replaceExistingDiscovery) endRunsOn(call, user, device);
    mustBeFree(call, device.id);

    // Shared by the stored run and its `configurationHash`. User and idempotency key are left out
    // of the hash, so equal choices hash alike whoever starts them.
    const selection = {
      projectId: project.id,
      agentId,
      deviceId: device.id,
      deviceKeySnapshot: device.deviceKey,
      platform: device.platform,
      packageSnapshot,
    };
    // The run starts at version 2 and epoch 1, with no events. `RUN_RESERVED` then raises
    // `lastEventSequence` to 1 but leaves the version at 2, which is what the caller must send as
    // the expected version.
    const run = db.discoveryRuns.add({
      ...selection,
      userId: user.id,
      selectedModel,
      configurationHash: contentHash({ ...selection, selectedModel, promptVersion }),
      promptVersion,
      idempotencyKey,
      startHash,
      version: 2,
      executionEpoch: 1,
      status: 'PREPARING',
      lastEventSequence: 0,
      hold: reservedHold(call),
      wasDriven: false,
      isSettled: false,
      activeMs: 0,
      activeSince: null,
      assetCalls: 0,
      interaction: null,
      finishReason: null,
      completedAt: null,
      completionReason: null,
      errorCode: null,
      cancellations: [],
      recoveryRef: null,
    });
    return new Answer(201, reservationOf(call, tell(call, run, 'RUN_RESERVED'), true));
  }),

  post(`${runs}/lookup`, { ...reading, body: StartLookupRequest }, (call) => {
    const { project, user, body } = call;
    // The lookup searches the caller's own starts in this project, by the same three values that
    // make a start unique.
    const run = startedRun(call.db, { projectId: project.id, userId: user.id, ...body });
    // An unknown key is an ordinary answer here, not a refusal, so a client unsure whether its
    // start arrived can simply ask.
    return StartLookupReply.parse(
      run
        ? { found: true, selection: selectionOf(run), run: summaryOf(call, run, user.id) }
        : { found: false },
    );
  }),

  get(`${runs}/:runId`, reading, (call) =>
    summaryOf(call, runOf(call, call.project, call.params.runId), call.user.id),
  ),

  get(`${runs}/:runId/events`, { ...reading, query: numeric(DiscoveryEventsQuery) }, (call) => {
    const { project, params, query, db, clock } = call;
    const run = runOf(call, project, params.runId);
    // Any member who can read the project may follow the events; the run need not be the caller's
    // own.
    const page = pageAfter(db.discoveryEvents.where({ runId: run.id }), query, (event) => ({
      eventId: event.id,
      sequence: event.sequence,
      eventType: event.eventType,
      createdAt: event.createdAt,
    }));
    const about = { runId: run.id, projectId: project.id, serverTime: clock.iso() };
    return DiscoveryEventsPage.parse({ ...about, ...page });
  }),
];

/**
 * The key counts per project and user: the same key sent by another user, or in another project,
 * is a separate start.
 */
const startedRun = (db: Records, start: { projectId: string; userId: string; idempotencyKey: string }) =>
  db.discoveryRuns.where(start).first();

/** What the run is bound to for its whole life. */
export const selectionOf = (run: DiscoveryRun) => ({
  projectId: run.projectId,
  agentId: run.agentId,
  deviceId: run.deviceId,
  deviceKeySnapshot: run.deviceKeySnapshot,
  platform: run.platform,
  packageSnapshot: run.packageSnapshot,
});

/**
 * Summarises the run for its owner, whoever calls, so the `interaction` is included. `created` is
 * true only for the request that added the run.
 */
export function reservationOf(site: RunStore, run: DiscoveryRun, created: boolean): DiscoveryReservation {
  return DiscoveryReservation.parse({
    run: summaryOf(site, run, run.userId),
    agentId: run.agentId,
    deviceKeySnapshot: run.deviceKeySnapshot,
    configurationHash: run.configurationHash,
    contractVersion: DISCOVERY_CONTRACT_VERSION,
    promptVersion: run.promptVersion,
    created,
  });
}

/**
 * Finds the phone for a start, or refuses. The agent must be the user's own, not revoked and
 * allowed in the project; the phone must belong to that agent.
 */
function ownDevice(
  db: Records,
  user: User,
  projectId: string,
  { agentId, deviceId }: { agentId: string; deviceId: string },
): AgentDevice {
  const agent: Agent | undefined = db.agents.find(agentId);
  // An unknown agent gives `undefined` here and fails like a foreign one, so the reply does not
  // tell the two apart.
  const isUsable = agent?.userId === user.id && !agent.revoked && agent.allowedProjects.includes(projectId);
  if (!isUsable) return refuseDiscovery('FORBIDDEN', 'agentId');
  const device = db.agentDevices.where({ id: deviceId, agentId }).first();
  // `BUSY` still counts as connected; whether the phone may be taken is left to `mustBeFree`.
  const isConnected = device?.status === 'READY' || device?.status === 'BUSY';
  return isConnected ? device : refuseDiscovery('DEVICE_DISCONNECTED', 'deviceId');
}

/** The user starts anew: what he left unfinished on this phone is over. */
function endRunsOn(site: RunStore, user: User, device: AgentDevice): void {
  const own = site.db.discoveryRuns.where({ deviceId: device.id, userId: user.id }).all();
  for (const run of own.filter((run) => !isOver(run))) {
    // A new epoch shuts out the session that drove the old run: at version 5 and epoch 1 the run
    // moves to 6 and 2, and commands that still name 5 and 1 fail in `mustStandAt`.
    beginEpoch(site, run, 'RUN_REPLACED', {
      status: 'CANCELLED',
      completionReason: 'USER_CANCELLED',
      hold: null,
    });
  }
}
