import { type UseMutationOptions, useMutation, useQueryClient } from '@tanstack/react-query';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { ChangedMeanwhile } from '../../errors/changed-meanwhile.ts';
import { describeApiError } from '../../errors/describe-api-error.ts';
import { dropReplacedWrites, keepFailedWrite } from '../../errors/failed-writes.ts';
import { isNotFound } from '../../errors/is-not-found.ts';
import { isTyping } from '../../errors/is-typing.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { translate } from '../../errors/translate.ts';
import { isCancelled } from '../../transport/request-failure.ts';

declare module '@tanstack/react-query' {
  interface Register {
    mutationMeta: {
      /** The text that a write carries, and that stands nowhere else meanwhile. */
      textOf?(variables: unknown): string;
      /** The thing that the write chooses, of which only the last choice counts. */
      choiceOf?(variables: unknown): string | undefined;
    };
  }
}

type Options<Stored, Variables, Context> = UseMutationOptions<Stored, Error, Variables, Context> & {
  /** Names what the user wrote or did. */
  what: (variables: Variables) => string;
  /** The text stands nowhere else once it has been sent. */
  holdsText?: boolean;
  /** Puts the text back to where it was written, unless that place has been taken. */
  giveBack?: (variables: Variables) => boolean;
  /** A value of a field that somebody else has changed, as the user knows it; texts need none. */
  nameOf?: (value: unknown) => string;
  /** Tells of a colleague's change in place of such values, where these say nothing to a user. */
  conflict?: MessageKey;
  /** Names the thing that is chosen, where a later choice takes the place of one that failed. */
  choiceOf?: (variables: Variables) => string | undefined;
};

/**
 * A write whose content isn't lost when it can't be stored: it stays in a notice until the user has sent it again or
 * given it up, whatever screen is open by then. What holds no text is told in a dialog while nobody types.
 */
export function useKeptWrite<Stored, Variables, Context = unknown>({
  what,
  holdsText = false,
  giveBack = () => false,
  nameOf = (value) => String(value ?? ''),
  conflict,
  choiceOf,
  ...options
}: Options<Stored, Variables, Context>) {
  const client = useQueryClient();
  const write = useMutation<Stored, Error, Variables, Context>({
    ...options,
    meta: { ...options.meta, ...(holdsText && { textOf: what }), ...(choiceOf && { choiceOf }) },
    onSuccess: (stored, variables, ...context) => {
      dropReplacedWrites(choiceOf?.(variables));
      return options.onSuccess?.(stored, variables, ...context);
    },
    onError: async (error, variables, ...context) => {
      if (!isCancelled(error) && !isReplaced(variables)) {
        const isKept = holdsText ? !giveBack(variables) : isTyping();
        if (isKept) keep(error, variables);
        else showApiErrorModal(error);
      }
      await options.onError?.(error, variables, ...context);
    },
  });

  function isReplaced(variables: Variables): boolean {
    const choice = choiceOf?.(variables);
    if (choice === undefined) return false;
    const choices = client
      .getMutationCache()
      .findAll({ predicate: ({ meta, state }) => meta?.choiceOf?.(state.variables) === choice });
    return choices.at(-1)?.state.variables !== variables;
  }

  function keep(error: Error, variables: Variables): void {
    const theirs = error instanceof ChangedMeanwhile ? error.theirs : undefined;
    const choice = choiceOf?.(variables);
    dropReplacedWrites(choice);
    keepFailedWrite({
      choice,
      what: what(variables),
      sent: variables,
      reason: describeApiError(error).message,
      theirs: theirs && Object.values(theirs).map(nameOf).join(', '),
      conflict: conflict && translate(conflict, ''),
      // What is gone can't be changed any more.
      retry: isNotFound(error)
        ? undefined
        : () => write.mutate(theirs ? seenAnew(variables, theirs) : variables),
    });
  }
  return write;
}

/** The same change by a user who has seen what somebody else has stored. */
function seenAnew<Variables>(variables: Variables, theirs: object): Variables {
  const { seen } = variables as { seen?: object };
  return { ...variables, seen: { ...seen, ...theirs } };
}
