import type { DiscoveryRun, PhoneHold } from '../../../records/discovery.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { isOver, type RunStore } from './run-state.ts';

/** How long a computer may say nothing; also the most that desktops take. */
const leaseLength = 45_000;

/** The phone is the run's for a while, until a session takes it up. */
export const reservedHold = ({ clock }: RunStore): PhoneHold => ({
  until: clock.iso(leaseLength),
  token: null,
  executionEpoch: 0,
  agentSequence: 0,
});

const isRunning = (hold: { until: string } | null, now: number) =>
  hold !== null && Date.parse(hold.until) > now;

/** The exploration that has this phone in its hands at the moment. */
export function explorationOn({ db, clock }: RunStore, deviceId: string): DiscoveryRun | undefined {
  const runs = db.discoveryRuns.where({ deviceId }).all();
  return runs.find((run) => !isOver(run) && isRunning(run.hold, clock.now()));
}

/** Refuses a phone that a test run, an inspection or another exploration uses. */
export function mustBeFree(site: RunStore, deviceId: string, except?: DiscoveryRun): void {
  const { db, clock } = site;
  const leases = db.inspectLeases.where({ deviceId }).all();
  const isInspected = leases.some(({ expiresAt: until }) => isRunning({ until }, clock.now()));
  const other = explorationOn(site, deviceId);
  const isExplored = other !== undefined && other.id !== except?.id;
  if (db.agentDevices.find(deviceId)?.activeAttemptId || isInspected || isExplored) {
    refuseDiscovery('DEVICE_BUSY', 'deviceId');
  }
}

/** Only the session that holds the phone speaks for the run. */
export function mustHold({ clock }: RunStore, { hold }: DiscoveryRun, token: string): void {
  if (!isRunning(hold, clock.now()) || hold?.token !== token) refuseDiscovery('LEASE_LOST');
}

type Heartbeat = { leaseToken: string; executionEpoch: number; agentSequence: number };

/** Prolongs a session's hold, or gives the phone to a new session when no live one has it in this epoch. */
export function renewHold(site: RunStore, run: DiscoveryRun, heartbeat: Heartbeat): DiscoveryRun {
  const { leaseToken: token, executionEpoch, agentSequence } = heartbeat;
  const live = isRunning(run.hold, site.clock.now()) ? run.hold : null;
  const isOthers = live !== null && live.token !== null && live.token !== token;
  if (isOthers && live.executionEpoch >= executionEpoch) refuseDiscovery('LEASE_LOST');
  if (!live) mustBeFree(site, run.deviceId, run);
  const until = site.clock.iso(leaseLength);
  return site.db.discoveryRuns.change(run, {
    hold: { until, token, executionEpoch, agentSequence },
    wasDriven: true,
  });
}
