import type { IncomingHttpHeaders, ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { matchPath } from './router.ts';
import type { Plain } from './routes.ts';

/** A request that reached the service, and how it ended. */
export type Seen = {
  method: string;
  path: string;
  query: Record<string, string | string[]>;
  body: unknown;
  /** Bytes of the body as it was sent. */
  size: number;
  headers: IncomingHttpHeaders;
  token: string | undefined;
  /** Fields of query and body that the route does not know: often a client's slip of the pen. */
  ignored: string[];
  status?: number;
  /** Bytes of the reply's body. */
  replySize?: number;
};

/** Milliseconds, or a promise that the test settles. */
export type Wait = number | Promise<unknown>;

export type Fault = {
  /** Answered in place of the work. */
  instead?: Plain;
  /** The work is done, then the connection is cut. */
  loseReply?: boolean;
  /** Before anything happens. */
  after?: Wait;
  /** The work is done at once, and the reply waits as `after` does. */
  replyAfter?: Wait;
  /** The reply comes line by line. */
  stream?: Stream;
  times?: number;
};

export type Stream = {
  /** Milliseconds before each line, or what a test gives to wait for. */
  pause: number | ((line: number) => unknown);
  /** The connection breaks in the middle of this line, counted from 0. */
  cutIn?: number;
};

const remembered = 5000;

/** What a test or a developer makes go wrong, and what it finds out about the requests that came. */
export class Faults {
  readonly #faults: { route: string; fault: Fault; left: number }[] = [];
  readonly #seen: Seen[] = [];
  /** Whether the network between the service and everybody else is away. */
  isCutOff = false;
  readonly #unanswered = new Set<ServerResponse>();

  see(request: Seen): Seen {
    this.#seen.push(request);
    if (this.#seen.length > remembered) this.#seen.shift();
    return request;
  }

  /** Keeps a reply under way in reach of `cutOff`. */
  watch(response: ServerResponse): void {
    this.#unanswered.add(response);
    response.once('close', () => this.#unanswered.delete(response));
  }

  /** Breaks every connection, until the returned function is called. */
  cutOff(): () => void {
    this.isCutOff = true;
    for (const response of this.#unanswered) response.destroy();
    return () => {
      this.isCutOff = false;
    };
  }

  seen(route?: string): Seen[] {
    return this.#seen.filter((request) => !route || concerns(route, request));
  }

  /** Returns what ends the fault before its time. Without a route it concerns every request. */
  add(route: string, fault: Fault): () => void {
    const entry = { route, fault, left: fault.times ?? Number.POSITIVE_INFINITY };
    this.#faults.push(entry);
    return () => {
      entry.left = 0;
    };
  }

  async strike(request: Seen): Promise<Fault | undefined> {
    const entry = this.#faults.findLast(
      ({ route, left }) => left > 0 && (!route || concerns(route, request)),
    );
    if (!entry) return undefined;
    entry.left -= 1;
    await pass(entry.fault.after);
    return entry.fault;
  }
}

export async function pass(wait: Wait | undefined): Promise<void> {
  await (typeof wait === 'number' ? sleep(wait) : wait);
}

function concerns(route: string, { method, path }: Seen): boolean {
  const [wantedMethod, pattern = ''] = route.split(' ');
  return wantedMethod === method && matchPath(pattern, path) !== undefined;
}
