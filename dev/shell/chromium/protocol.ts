import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { CDPSession } from 'playwright-core';

/** Commands and events of one target, typed as the browser's DevTools protocol describes them. */
export type ProtocolSession = Pick<CDPSession, 'on' | 'once' | 'off' | 'send'>;

type Message = {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
};

type Waiting = { resolve: (result: unknown) => void; reject: (error: Error) => void };

/**
 * Speaks the DevTools protocol over a pair of pipes. It takes a third of the time that a browser library
 * needs to load and connect, which every start of the application would wait for.
 */
export class ProtocolConnection {
  #output: Writable;
  #waiting = new Map<number, Waiting>();
  #sessions = new Map<string | undefined, EventEmitter>();
  #lastId = 0;
  #unfinished: string[] = [];

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    output.on('error', () => this.#end());
    input.setEncoding('utf8');
    input.on('data', (text: string) => this.#read(text));
    input.on('close', () => this.#end());
  }

  /** The session of one attached target, or of the browser itself. */
  session(id?: string): ProtocolSession {
    let session = this.#sessions.get(id);
    if (session === undefined) {
      const send = (method: string, params: unknown) => this.#send(method, params, id);
      session = Object.assign(new EventEmitter(), { send });
      this.#sessions.set(id, session);
    }
    return session as unknown as ProtocolSession;
  }

  #send(method: string, params: unknown, sessionId: string | undefined): Promise<unknown> {
    const answer = new Promise((resolve, reject) => {
      if (!this.#output.writable) return reject(new Error('The browser has ended'));
      this.#lastId += 1;
      this.#waiting.set(this.#lastId, { resolve, reject });
      this.#output.write(`${JSON.stringify({ id: this.#lastId, method, params, sessionId })}\0`);
    });
    // A page can close at any moment, which concerns only those who wait for its answer.
    answer.catch(() => {});
    return answer;
  }

  /** Messages end with a zero byte; a large one arrives in many pieces, which are joined only once. */
  #read(text: string): void {
    let start = 0;
    for (let end = text.indexOf('\0'); end >= 0; end = text.indexOf('\0', start)) {
      const message = this.#unfinished.join('') + text.slice(start, end);
      this.#unfinished = [];
      start = end + 1;
      this.#take(JSON.parse(message) as Message);
    }
    if (start < text.length) this.#unfinished.push(text.slice(start));
  }

  #take({ id, sessionId, method, params, result, error }: Message): void {
    if (id === undefined) {
      if (method) this.#sessions.get(sessionId)?.emit(method, params);
      return;
    }
    const waiting = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) waiting?.reject(new Error(error.message));
    else waiting?.resolve(result);
  }

  #end(): void {
    for (const { reject } of this.#waiting.values()) reject(new Error('The browser has ended'));
    this.#waiting.clear();
  }
}
