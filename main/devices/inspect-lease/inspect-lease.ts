import { z } from 'zod';
import { boundedText } from '../../../shared/contracts/primitives.ts';
import { serviceNow } from '../../../shared/contracts/service-time.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { fetchAsAgent } from '../../core/agent/fetch-as-agent.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { type ApiCall, readData } from '../../core/http/fetch-api.ts';
import { isPassingStatus } from '../../core/http/passing-failure.ts';
import { DeviceRefusedError } from './device-refused-error.ts';

export const leaseMinutes = 2;
/** Well before the lease runs out. */
const renewalMs = 45_000;
const requestLimitMs = 5000;
const releaseLimitMs = 2000;
const releaseTries = 3;

type LeaseUse = { projectId: string; agentId: string; deviceId: string; userId: string };

const leaseOf = (use: LeaseUse, id: z.ZodType<string> = boundedText(200)) =>
  z.object({
    id,
    projectId: z.literal(use.projectId),
    agentId: z.literal(use.agentId),
    deviceId: z.literal(use.deviceId),
    userId: z.literal(use.userId),
    expiresAt: z.iso.datetime({ offset: true }).refine((moment) => Date.parse(moment) > serviceNow()),
  });

type Options = {
  auth: Pick<DesktopAuth, 'requestApi'>;
  credential: ExecutionCredential;
  projectId: string;
  /** The service's own id of the device. */
  deviceId: string;
  /** How long the lease lasts without being renewed. By default the service decides. */
  durationMinutes?: number | undefined;
};

/** The service's permission to hold a device, which runs out by itself. */
export class InspectLease {
  readonly id: string;
  readonly #credential: ExecutionCredential;
  readonly #use: LeaseUse;

  private constructor(credential: ExecutionCredential, use: LeaseUse, id: string) {
    this.id = id;
    this.#credential = credential;
    this.#use = use;
  }

  static async take({ auth, credential, ...wanted }: Options): Promise<InspectLease> {
    const { projectId, deviceId, durationMinutes } = wanted;
    const { agentId, userId } = credential;
    const { status, data } = await auth.requestApi({
      path: '/api/mobile-automation/inspect-sessions',
      method: 'POST',
      body: { projectId, agentId, deviceId, durationMinutes },
    });
    const use = { projectId, agentId, deviceId, userId };
    const { data: reply } = z.object({ data: z.looseObject({ id: boundedText(200) }) }).safeParse(data);
    if (status !== 200 || !reply) throw new DeviceRefusedError('LEASE_UNAVAILABLE');
    const lease = new InspectLease(credential, use, reply.data.id);
    if (leaseOf(use).safeParse(reply.data).success) return lease;
    // Otherwise the device would stay taken until the lease runs out.
    await lease.release();
    throw new DeviceRefusedError('LEASE_UNAVAILABLE');
  }

  /** Fails once the device is no longer ours. */
  check(signal: AbortSignal): Promise<void> {
    return this.#confirm({ method: 'GET', signal });
  }

  renew(signal: AbortSignal): Promise<void> {
    return this.#confirm({ method: 'PATCH', body: { durationMinutes: leaseMinutes }, signal });
  }

  /** Renews it during `work`: a first session on an iPhone takes longer to begin than the lease lasts. */
  async keepDuring<Result>(signal: AbortSignal, work: () => Promise<Result>): Promise<Result> {
    // Whoever uses the lease next learns whether it is lost.
    const timer = setInterval(() => this.renew(signal).catch(() => {}), renewalMs);
    try {
      return await work();
    } finally {
      clearInterval(timer);
    }
  }

  /** Only for a device that is free again. Returns whether the service has confirmed it. */
  async release(): Promise<boolean> {
    for (let tries = 0; tries < releaseTries; tries += 1) {
      if (await this.#tryToRelease().catch(() => false)) return true;
    }
    return false;
  }

  async #confirm(call: ApiCall): Promise<void> {
    const response = await this.#send({ ...call, timeoutMs: requestLimitMs });
    const Confirmation = z.object({
      session: leaseOf(this.#use, z.literal(this.id)),
      commandAllowed: z.literal(true),
    });
    const reply = await readData(response);
    // A service that is busy or broken has not said whose the device is.
    const { status } = response;
    if (isPassingStatus(status)) throw new TypeError(`The service answered ${status}`, { cause: status });
    if (status !== 200 || !Confirmation.safeParse(reply).success) {
      throw new DeviceRefusedError('SESSION_CHANGED');
    }
  }

  async #tryToRelease(): Promise<boolean> {
    const body = { sessionCleanupConfirmed: true };
    const response = await this.#send({ method: 'DELETE', body, timeoutMs: releaseLimitMs });
    const reply = await readData(response);
    const isReleased = z.object({ released: z.literal(true) }).safeParse(reply).success;
    return response.status === 404 || (response.status === 200 && isReleased);
  }

  #send(call: ApiCall): Promise<Response> {
    return fetchAsAgent(this.#credential, `inspect-sessions/${encodeURIComponent(this.id)}`, call);
  }
}
