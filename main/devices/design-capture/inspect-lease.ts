/*
 * Takes, renews and releases the service's lease on one device. Taking goes through the desktop
 * session and yields the id, which renewing and releasing then send with the agent's credential. A
 * reply that carries a lease has to repeat the project, agent, device and user it was asked for,
 * or it is treated as a refusal.
 */
import { z } from 'zod';
import { boundedText } from '../../../shared/contracts/primitives.ts';
import type { ExecutionCredential } from '../../host/agent/agent-credential.ts';
import { fetchAsAgent } from '../../host/agent/fetch-as-agent.ts';
import type { DesktopAuth } from '../../host/session/desktop-auth.ts';
import { readData } from '../../host/session/fetch-api.ts';
import { DesignCaptureError } from './design-capture-error.ts';

const durationMinutes = 2;
const requestLimitMs = 5000;
const releaseLimitMs = 2000;
const releaseTries = 3;

type LeaseUse = { projectId: string; agentId: string; deviceId: string; userId: string };

/**
 * Built for each use, because the literals tie the schema to one holder: a lease for another agent
 * or device fails to parse. Taking accepts any bounded text as the id, while renewal passes the
 * known id as a literal.
 */
const leaseOf = (use: LeaseUse, id: z.ZodType<string> = boundedText(200)) =>
  z.object({
    id,
    projectId: z.literal(use.projectId),
    agentId: z.literal(use.agentId),
    deviceId: z.literal(use.deviceId),
    userId: z.literal(use.userId),
    expiresAt: z.iso.datetime({ offset: true }),
  });

type Options = {
  auth: Pick<DesktopAuth, 'requestApi'>;
  credential: ExecutionCredential;
  projectId: string;
  /** The service's own id of the device. */
  deviceId: string;
};

/** The service's leave to hold a device, which runs out by itself unless it is renewed. */
export class InspectLease {
  readonly #credential: ExecutionCredential;
  readonly #use: LeaseUse;
  readonly #id: string;

  private constructor(credential: ExecutionCredential, use: LeaseUse, id: string) {
    this.#credential = credential;
    this.#use = use;
    this.#id = id;
  }

  static async take({ auth, credential, projectId, deviceId }: Options): Promise<InspectLease> {
    const { agentId, userId } = credential;
    const { status, data } = await auth.requestApi({
      path: '/api/mobile-automation/inspect-sessions',
      method: 'POST',
      body: { projectId, agentId, deviceId, durationMinutes },
    });
    const use = { projectId, agentId, deviceId, userId };
    const { data: reply } = z.object({ data: leaseOf(use) }).safeParse(data);
    // The reply is undefined when parsing failed, so it is tested before its expiry is read. A
    // lease that has already run out by this computer's clock is refused too.
    if (status !== 200 || !reply || Date.parse(reply.data.expiresAt) <= Date.now()) {
      throw new DesignCaptureError('LEASE_UNAVAILABLE');
    }
    return new InspectLease(credential, use, reply.data.id);
  }

  async renew(signal: AbortSignal): Promise<void> {
    const response = await this.#send('PATCH', { durationMinutes }, requestLimitMs, signal);
    // Status 200 is not enough: the reply must name this very lease and still allow commands.
    const Renewal = z.object({
      session: leaseOf(this.#use, z.literal(this.#id)),
      commandAllowed: z.literal(true),
    });
    const reply = await readData(response);
    if (response.status !== 200 || !Renewal.safeParse(reply).success) {
      throw new DesignCaptureError('SESSION_CHANGED');
    }
  }

  /** Only for a device that is free again. Answers whether the service has confirmed it. */
  async release(): Promise<boolean> {
    // A try that throws counts like one that was refused, so the caller gets false after the third
    // instead of an error.
    for (let tries = 0; tries < releaseTries; tries += 1) {
      if (await this.#tryToRelease().catch(() => false)) return true;
    }
    return false;
  }

  async #tryToRelease(): Promise<boolean> {
    const response = await this.#send('DELETE', { sessionCleanupConfirmed: true }, releaseLimitMs);
    const reply = await readData(response);
    const isReleased = z.object({ released: z.literal(true) }).safeParse(reply).success;
    // A 404 counts as released. If the first try got through but its reply was lost, the second
    // finds no lease and may still answer true.
    return response.status === 404 || (response.status === 200 && isReleased);
  }

  #send(method: 'PATCH' | 'DELETE', body: object, timeoutMs: number, signal?: AbortSignal) {
    const path = `inspect-sessions/${encodeURIComponent(this.#id)}`;
    return fetchAsAgent(this.#credential, path, { method, body, timeoutMs, signal });
  }
}
