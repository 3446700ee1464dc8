import type { DiscoveryErrorCode } from '../../shared/contracts/discovery/discovery-codes.ts';
import type { Fault, Faults, Seen, Stream, Wait } from './core/faults.ts';
import { envelope } from './core/listener.ts';
import { Refusal, type RefusalKey } from './core/refusal.ts';
import { Plain } from './core/routes.ts';
import type { ExplorerSettings, ServiceContext } from './core/service-context.ts';
import type { Records } from './records/records.ts';
import { discoveryRefusal } from './resources/automation/discovery/refuse-discovery.ts';
import { openSession } from './resources/session.ts';
import { type Person, people } from './sample/people.ts';

type Options = Pick<Fault, 'after' | 'times'>;

/**
 * What a test can look at and change behind the service's back. A route is named as `GET /api/projects/:projectId` or
 * by a real path; a fault holds until its number of `times` is used up or the function that it returned is called.
 */
export class Control {
  /** Every record, to be read and written past all rules. */
  readonly records: Records;
  readonly #context: ServiceContext;
  readonly #faults: Faults;

  constructor(context: ServiceContext, faults: Faults) {
    this.records = context.db;
    this.#context = context;
    this.#faults = faults;
  }

  fail(
    route: string,
    status: number,
    key: RefusalKey = 'api.error.server',
    { fieldErrors, ...options }: Options & { fieldErrors?: Record<string, RefusalKey> } = {},
  ): () => void {
    const refusal = new Refusal(status, key, fieldErrors && { fieldErrors });
    return this.#faults.add(route, { ...options, instead: envelope(status, refusal.envelope) });
  }

  /** Refuses a step of an exploration, such as `AI_TIMEOUT` for a decision. */
  refuseExploration(route: string, code: DiscoveryErrorCode, options?: Options): () => void {
    const { status, envelope: content } = discoveryRefusal(code);
    return this.#faults.add(route, { ...options, instead: envelope(status, content) });
  }

  /** Answers with this as it stands, also at an address that the service does not know. */
  answer(
    route: string,
    content: string | Uint8Array,
    options: Options & { status?: number; type?: string } = {},
  ): () => void {
    const instead = new Plain(content, { 'content-type': options.type ?? 'text/html' }, options.status);
    return this.#faults.add(route, { ...options, instead });
  }

  /** Holds requests back for some milliseconds or until a promise settles. */
  delay(route: string, until: Wait, options?: Options): () => void {
    return this.#faults.add(route, { ...options, after: until });
  }

  /** Does the work at once and holds the reply back, as when a model goes on thinking. */
  holdReply(route: string, until: Wait, options?: Options): () => void {
    return this.#faults.add(route, { ...options, replyAfter: until });
  }

  /** Does the work and cuts the connection, as when a train enters a tunnel. */
  loseReply(route: string, options?: Options): () => void {
    return this.#faults.add(route, { ...options, loseReply: true });
  }

  /** Takes the whole network away, until the returned function brings it back. */
  cutOff(): () => void {
    return this.#faults.cutOff();
  }

  /** Has a company's gateway answer in place of the service, as when the VPN is away, until the function is called. */
  hideBehindGateway(status = 403): () => void {
    return this.answer('', `<html><title>${status} Forbidden</title></html>`, { status });
  }

  /** Sends replies line by line, as a model writes them. */
  stream(route: string, stream: Stream, options?: Options): () => void {
    return this.#faults.add(route, { ...options, stream });
  }

  requests(route?: string): Seen[] {
    return this.#faults.seen(route);
  }

  /** A valid session of a person, without the browser. */
  signIn(person: Person, length?: number): ReturnType<typeof openSession> {
    const user = this.records.users.find(people[person].id);
    if (!user) throw new Error(`${person} is not in the sample`);
    return openSession(this.#context, user, length);
  }

  /** Sends a request as another person, for instance to change what the tested client has just read. */
  async as(person: Person, method: string, path: string, body?: unknown) {
    const response = await fetch(this.#context.origin + path, {
      method,
      headers: { authorization: `Bearer ${this.signIn(person).token}`, 'content-type': 'application/json' },
      ...(body === undefined ? {} : { body: JSON.stringify(body) }),
    });
    const reply = JSON.parse(await response.text());
    return { status: response.status, data: reply.data, messageKey: reply.messageKey };
  }

  /** Ends every session of a person on the service's side. */
  expireSessions(person: Person): void {
    for (const session of this.records.sessions.where({ userId: people[person].id }).all()) {
      this.records.sessions.remove(session);
    }
  }

  /** Grants web runs leases of this length from now on; 15 seconds is also the most that desktops take. */
  setWebRunLease(ms: number): void {
    this.#context.webRunLease = ms;
  }

  /** What the AI that explores apps does besides its own wits; holds until it is changed again. */
  get explorer(): ExplorerSettings {
    return this.#context.explorer;
  }

  /** Moves the service's clock on. */
  advance(ms: number): void {
    this.#context.clock.advance(ms);
  }
}
