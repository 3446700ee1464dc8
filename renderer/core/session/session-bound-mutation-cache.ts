import {
  type Mutation,
  MutationCache,
  type MutationOptions,
  type MutationState,
  type QueryClient,
} from '@tanstack/react-query';
import { RequestCancelled } from '../transport/request-failure.ts';

/** A cache whose mutations end with the session: the outcome of an old session's write never reaches a new one. */
export class SessionBoundMutationCache extends MutationCache {
  readonly isCurrent: () => boolean;

  constructor(isCurrent: () => boolean) {
    super();
    this.isCurrent = isCurrent;
  }

  override build<Data, Failure, Variables, OnMutateResult>(
    client: QueryClient,
    options: MutationOptions<Data, Failure, Variables, OnMutateResult>,
    state?: MutationState<Data, Failure, Variables, OnMutateResult>,
  ): Mutation<Data, Failure, Variables, OnMutateResult> {
    const mutation = super.build(client, this.#bind(options), state);
    // A screen that renders again hands in new callbacks, which have to be bound as well.
    const setOptions = mutation.setOptions.bind(mutation);
    mutation.setOptions = (changed) => setOptions(this.#bind(changed));
    return mutation;
  }

  #bind<Data, Failure, Variables, OnMutateResult>(
    options: MutationOptions<Data, Failure, Variables, OnMutateResult>,
  ): MutationOptions<Data, Failure, Variables, OnMutateResult> {
    const { mutationFn, onMutate, onSuccess, onError, onSettled } = options;
    return {
      ...options,
      mutationFn: mutationFn && this.#duringSession(mutationFn),
      onMutate: onMutate && this.#duringSession(onMutate),
      onSuccess: onSuccess && this.#unlessRetired(onSuccess),
      onError: onError && this.#unlessRetired(onError),
      onSettled: onSettled && this.#unlessRetired(onSettled),
    };
  }

  #duringSession<Args extends unknown[], Result>(run: (...args: Args) => Result | Promise<Result>) {
    return async (...args: Args): Promise<Result> => {
      await this.#requireSession();
      try {
        return await run(...args);
      } finally {
        await this.#requireSession();
      }
    };
  }

  #unlessRetired<Args extends unknown[], Result>(run: (...args: Args) => Result) {
    return (...args: Args): Result | undefined => (this.isCurrent() ? run(...args) : undefined);
  }

  async #requireSession(): Promise<void> {
    if (this.isCurrent()) return;
    throw new RequestCancelled('Desktop session retired');
  }
}
