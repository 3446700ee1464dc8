import { type UseMutationOptions, useMutation } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { ChangedMeanwhile } from '../../errors/changed-meanwhile.ts';
import { describeApiError } from '../../errors/describe-api-error.ts';
import { keepFailedWrite } from '../../errors/failed-writes.ts';
import { isTyping } from '../../errors/is-typing.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';

declare module '@tanstack/react-query' {
  interface Register {
    mutationMeta: {
      /** The text that a write carries, and that stands nowhere else meanwhile. */
      textOf?(variables: unknown): string;
    };
  }
}

type Options<Stored, Variables, Context> = UseMutationOptions<Stored, Error, Variables, Context> & {
  /** Names what the user wrote or did. */
  what: (variables: Variables) => string;
  /** The text stands nowhere else once it has been sent. */
  holdsText?: boolean;
  /** A value of a field that somebody else has changed, as the user knows it; texts need none. */
  nameOf?: (value: unknown) => string;
};

/**
 * A write whose content isn't lost when it can't be stored: it stays in a notice until the user has sent it again or
 * given it up, whatever screen is open by then. What holds no text is told in a dialog while nobody types.
 */
export function useKeptWrite<Stored, Variables, Context = unknown>({
  what,
  holdsText = false,
  nameOf = String,
  ...options
}: Options<Stored, Variables, Context>) {
  const write = useMutation<Stored, Error, Variables, Context>({
    ...options,
    meta: { ...options.meta, ...(holdsText && { textOf: what }) },
    onError: async (error, variables, ...context) => {
      if (!isCancel(error)) {
        if (holdsText || isTyping()) keep(error, variables);
        else showApiErrorModal(error);
      }
      await options.onError?.(error, variables, ...context);
    },
  });

  function keep(error: Error, variables: Variables): void {
    const theirs = error instanceof ChangedMeanwhile ? error.theirs : undefined;
    keepFailedWrite({
      what: what(variables),
      reason: describeApiError(error).message,
      theirs: theirs && Object.values(theirs).map(nameOf).join(', '),
      retry: () => write.mutate(theirs ? seenAnew(variables, theirs) : variables),
    });
  }
  return write;
}

/** The same change by a user who has seen what somebody else has stored. */
function seenAnew<Variables>(variables: Variables, theirs: object): Variables {
  const { seen } = variables as { seen?: object };
  return { ...variables, seen: { ...seen, ...theirs } };
}
