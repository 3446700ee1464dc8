import { notifications } from '@mantine/notifications';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { failedRequest } from '../transport/failed-request.ts';
import { describeApiError } from './describe-api-error.ts';

type Request = ReturnType<typeof failedRequest>;

/** The notices on screen, each with the failure of the form that it belongs to, if any. */
const shown = new Map<string, unknown>();
const idOf = (request: Request) => `refused ${request?.method} ${request?.path}`;

function end(id: string): void {
  if (shown.delete(id)) notifications.hide(id);
}

/** Tells why a request was refused for as long as that holds. It takes no focus. */
export function showRefusal(error: unknown, text = describeApiError(error), isOfForm = true): void {
  const id = idOf(failedRequest(error));
  // Otherwise the older reason would stay.
  notifications.hide(id);
  notifications.show({ id, ...text, color: 'red', autoClose: false });
  shown.set(id, isOfForm ? error : undefined);
}

/** To be called when a request was answered well: what was said about an earlier attempt no longer holds. */
export const endRefusal = (request: Request): void => end(idOf(request));

/** Ends the notice of a form that is given up: nobody watches its last attempt any more. */
export function useEndRefusalsOfForms(): void {
  const client = useQueryClient();
  useEffect(
    () =>
      client.getMutationCache().subscribe(({ type, mutation }) => {
        if (type !== 'observerRemoved' || !mutation.state.error) return;
        for (const [id, failure] of shown) if (failure === mutation.state.error) end(id);
      }),
    [client],
  );
}
