import type { RequestOrigin } from '../windows/sender-check.ts';
import type { Handlers, RequestingPage, RequestRegistry } from './handler.ts';

/** Registers each handler so that it answers the main window's own page and nobody else. */
export function handleTrusted(
  requests: RequestRegistry,
  isTrusted: (origin: RequestOrigin) => boolean,
  handlers: Partial<Handlers<string>>,
): void {
  for (const [channel, handler] of Object.entries(handlers)) {
    const answer = handler as (argument: unknown, page: RequestingPage) => unknown;
    requests.handle(channel, async (event, argument) => {
      if (!isTrusted(event)) throw new Error('Untrusted desktop IPC sender');
      return answer(argument, event.sender as RequestingPage);
    });
  }
}
