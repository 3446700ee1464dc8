let send: typeof fetch = (request, options) => fetch(request, options);

/**
 * `fetch` for whatever leaves this computer. The application sends it through the system's own proxy and trusts the
 * system's certificates, without which many companies let nothing out. What stays on this computer uses `fetch`.
 */
export const outsideFetch: typeof fetch = (request, options) => send(request, options);

/** Has all of it sent by the desktop shell, which fails in other ways than `fetch`. */
export function sendOutsideBy(shellFetch: typeof fetch): void {
  send = (request, options) => sendAsFetch(shellFetch, request, options);
}

/** A broken connection is a `TypeError`, also later, in the body; an abort gives the reason of its signal. */
async function sendAsFetch(shellFetch: typeof fetch, ...[request, options]: Parameters<typeof fetch>) {
  const signal = options?.signal ?? (request instanceof Request ? request.signal : undefined);
  const asFetch = (error: unknown) => {
    if (signal?.aborted) return signal.reason;
    return error instanceof TypeError ? error : new TypeError('fetch failed', { cause: error });
  };
  signal?.throwIfAborted();
  try {
    const response = await shellFetch(request, { ...options, credentials: 'omit', cache: 'no-store' });
    if (!response.body) return response;
    return new Response(followBody(response.body, signal, asFetch), response);
  } catch (error) {
    throw asFetch(error);
  }
}

function followBody(
  body: ReadableStream<Uint8Array>,
  signal: AbortSignal | undefined,
  asFetch: (error: unknown) => unknown,
): ReadableStream<Uint8Array> {
  const reader = body.getReader();
  let onAbort = () => {};
  const end = () => signal?.removeEventListener('abort', onAbort);
  return new ReadableStream(
    {
      start(controller) {
        onAbort = () => {
          controller.error(signal?.reason);
          reader.cancel().catch(() => {});
        };
        if (signal?.aborted) onAbort();
        else signal?.addEventListener('abort', onAbort, { once: true });
      },
      async pull(controller) {
        try {
          const { done, value } = await reader.read();
          if (signal?.aborted) return;
          if (!done) return controller.enqueue(value);
          end();
          controller.close();
        } catch (error) {
          end();
          controller.error(asFetch(error));
        }
      },
      cancel(reason) {
        end();
        return reader.cancel(reason);
      },
    },
    { highWaterMark: 0 },
  );
}
