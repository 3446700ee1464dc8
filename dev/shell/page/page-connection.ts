import { randomUUID } from 'node:crypto';
import type { PageTarget } from '../chromium/chromium.ts';
import { type PageRequest, pageSideSource, type ShellMessage } from './page-side.ts';
import { fromWire, toWire } from './wire.ts';

type PageConnectionOptions = {
  bridgeScript: string;
  switches: string[];
  answer: (request: PageRequest) => Promise<unknown>;
};

/** Carries requests of a page's bridge script to the shell, and answers and events back. */
export class PageConnection {
  #page: PageTarget;
  #names = { binding: `shell${randomUUID()}`, event: `shell${randomUUID()}` };
  #answer: PageConnectionOptions['answer'];
  #currentDocument: number | undefined;
  /** What has come so far of the long requests, by their ids. */
  #pieces = new Map<string, string>();

  /** Sets the page up before it loads anything. */
  constructor(page: PageTarget, { bridgeScript, switches, answer }: PageConnectionOptions) {
    this.#page = page;
    this.#answer = answer;
    const { session } = page;
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.auxData?.isDefault && context.auxData.frameId === page.id) {
        this.#currentDocument = context.id;
        this.#pieces.clear();
      }
    });
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      const text = name === this.#names.binding && this.#join(payload);
      if (text) void this.#take(fromWire(text) as PageRequest, executionContextId);
    });
    const source = pageSideSource({ ...this.#names, switches, platform: process.platform }, bridgeScript);
    void session.send('Runtime.enable');
    void session.send('Runtime.addBinding', { name: this.#names.binding });
    void session.send('Page.addScriptToEvaluateOnNewDocument', { source });
  }

  sendEvent(channel: string, values: unknown[]): void {
    if (this.#currentDocument !== undefined)
      this.#deliver(toWire({ channel, values }), this.#currentDocument);
  }

  /** Answers a request as soon as all of it is there. */
  #join(payload: string): string | undefined {
    const [, mark, id, piece] = /^([+=])(\d+):(.*)$/s.exec(payload) ?? [];
    if (!id) return payload;
    const text = (this.#pieces.get(id) ?? '') + piece;
    if (mark === '+') this.#pieces.set(id, text);
    else this.#pieces.delete(id);
    return mark === '+' ? undefined : text;
  }

  async #take(request: PageRequest, document: number): Promise<void> {
    const { id } = request;
    const reply = await this.#answer(request)
      .then((value) => toWire({ id, value } satisfies ShellMessage))
      .catch((error: Error) => toWire({ id, error: error.message } satisfies ShellMessage));
    this.#deliver(reply, document);
  }

  /** The text travels as an argument: as part of the program it would be parsed once more. */
  #deliver(message: string, executionContextId: number): void {
    void this.#page.session.send('Runtime.callFunctionOn', {
      functionDeclaration: '(name, detail) => void dispatchEvent(new CustomEvent(name, { detail }))',
      arguments: [{ value: this.#names.event }, { value: message }],
      executionContextId,
    });
  }
}
