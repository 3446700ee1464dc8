/// <reference lib="es2026.typedarrays" />

/** What the script in the page is told; the two names are random, so that no page script can guess them. */
export type PageSideSettings = {
  /** The raw function that hands a text to the shell. */
  binding: string;
  /** The event that carries a text from the shell. */
  event: string;
  switches: string[];
  platform: string;
};

/** The compiled bridge script, which finds the shell through these four names. */
type BridgeScript = (
  require: (name: string) => object,
  module: object,
  exports: object,
  process: object,
) => void;

/** What a page asks of the main process. */
export type PageRequest = { id: number; channel: string; values: unknown[] };

/** What the page receives: the answer to a request, or an event. */
export type ShellMessage =
  { id: number; value?: unknown } | { id: number; error: string } | { channel: string; values: unknown[] };

/**
 * Runs in each page before the page's own scripts: takes the raw connection out of their reach and runs the
 * bridge script on top of it. It is sent to the browser as text and can therefore use nothing from outside.
 */
function pageSide(settings: PageSideSettings, runBridgeScript: BridgeScript): void {
  type Listener = (event: object, ...values: unknown[]) => void;
  type Answer = { resolve: (value: unknown) => void; reject: (error: Error) => void };

  const scope = globalThis as unknown as Record<string, (text: string) => void>;
  const send = scope[settings.binding];
  delete scope[settings.binding];
  if (send === undefined || window !== window.top) return;

  const answers = new Map<number, Answer>();
  const listeners = new Map<string, Listener[]>();
  let lastId = 0;

  const write = (request: PageRequest) =>
    JSON.stringify(request, (_key, value) => {
      if (typeof value === 'function') throw new Error('An object could not be cloned.');
      if (value instanceof ArrayBuffer) return { $bytes: new Uint8Array(value).toBase64() };
      return value instanceof Uint8Array ? { $bytes: value.toBase64() } : value;
    });
  /** A text of many megabytes would hold the page up, which goes on between its pieces. */
  const hand = (id: number, text: string) => {
    const length = 2 ** 17;
    if (text.length <= length) return send(text);
    for (let start = 0; start < text.length; start += length) {
      const mark = start + length < text.length ? '+' : '=';
      const piece = `${mark}${id}:${text.slice(start, start + length)}`;
      void scheduler.postTask(() => send(piece), { priority: 'background' });
    }
  };
  const read = (text: string): ShellMessage =>
    text.includes('"$bytes"')
      ? JSON.parse(text, (_key, value) =>
          value?.$bytes === undefined ? value : Uint8Array.fromBase64(value.$bytes),
        )
      : JSON.parse(text);

  window.addEventListener(settings.event, (event) => {
    event.stopImmediatePropagation();
    const message = read((event as CustomEvent<string>).detail);
    if ('channel' in message) {
      for (const listener of listeners.get(message.channel) ?? []) listener({}, ...message.values);
      return;
    }
    const answer = answers.get(message.id);
    answers.delete(message.id);
    if ('error' in message) answer?.reject(new Error(message.error));
    else answer?.resolve(message.value);
  });

  const ipcRenderer = {
    invoke: (channel: string, ...values: unknown[]) =>
      new Promise((resolve, reject) => {
        lastId += 1;
        // As text, a missing argument would arrive as null.
        while (values.length > 0 && values.at(-1) === undefined) values.pop();
        const request = write({ id: lastId, channel, values });
        answers.set(lastId, { resolve, reject });
        hand(lastId, request);
      }),
    on: (channel: string, listener: Listener) => {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    },
    removeListener: (channel: string, listener: Listener) => {
      const others = [...(listeners.get(channel) ?? [])];
      others.splice(others.lastIndexOf(listener), others.includes(listener) ? 1 : 0);
      listeners.set(channel, others);
    },
  };
  const contextBridge = {
    exposeInMainWorld: (name: string, api: object) => {
      Object.defineProperty(globalThis, name, { value: Object.freeze(api), enumerable: true });
    },
  };

  const exports = {};
  runBridgeScript(() => ({ ipcRenderer, contextBridge }), { exports }, exports, {
    argv: settings.switches,
    platform: settings.platform,
  });
}

/** The text that the browser runs at the start of every document. */
export function pageSideSource(settings: PageSideSettings, bridgeScript: string): string {
  const runBridgeScript = `function (require, module, exports, process) {${bridgeScript}\n}`;
  return `(${pageSide})(${JSON.stringify(settings)}, ${runBridgeScript})`;
}
