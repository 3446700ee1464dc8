/*
 * Returns a function that sends one answer at a time and resolves to whether it was accepted.
 * Before sending, the run is fetched again, so that the question is known to be still pending and
 * the versions sent along are current. Failures go to `onFailure` and become false instead of a
 * rejection.
 */
import { useRef } from 'react';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { InteractionAction } from '../../../../shared/contracts/discovery/discovery-interaction.ts';
import type { DiscoveryRunRef } from '../../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryQuestion } from '../../../../shared/contracts/discovery/discovery-state.ts';
import type { useDiscoveryRun } from '../../../core/data/discovery/use-discovery-run.ts';
import type { DiscoveryWorker } from '../use-discovery-worker.ts';
import type { LocalInputs } from './local-input.ts';

type Options = {
  worker: DiscoveryWorker;
  run: ReturnType<typeof useDiscoveryRun>;
  ids: DiscoveryRunRef;
  onFailure: (error: unknown) => void;
};

export type Answer = {
  question: DiscoveryQuestion;
  action: InteractionAction;
  localInputs?: LocalInputs | undefined;
  /** Called when the answer leaves the page. Until then what was typed is kept. */
  onSent: () => void;
};

/** Answers a question of the run. One that was settled meanwhile is refused. */
export function useAnswer({ worker, run, ids, onFailure }: Options) {
  // Kept in a ref so that a second call sees it at once, without waiting for a render.
  const isAnswering = useRef(false);

  async function send({ question, action, localInputs, onSent }: Answer) {
    // The result carries a failed fetch as `error`. Throwing it here leads it to `onFailure`
    // before anything is sent.
    const { data, error } = await run.refetch();
    if (error) throw error;
    const interaction = data?.interaction;
    const isOpen =
      interaction?.status === 'PENDING' && interaction.interactionRef === question.interactionRef;
    // A different `interactionRef` means that the run has moved on to another question, which this
    // answer was not meant for.
    if (!data || !isOpen) throw new DiscoveryContractError('VERSION_CONFLICT');
    const { interactionRef, version: interactionVersion } = interaction;
    // Comes after the checks and before the request: a settled question leaves the typed values in
    // place, while a request that fails later finds them already cleared.
    onSent();
    await worker.answer.mutateAsync({
      ...ids,
      interactionRef,
      answer: {
        action,
        ...(localInputs && { localInputs }),
        answer: null,
        expectedRunVersion: data.version,
        interactionVersion,
        idempotencyKey: crypto.randomUUID(),
      },
    });
  }

  return async (answer: Answer) => {
    // A call made during another one is turned down without reporting a failure.
    if (isAnswering.current) return false;
    isAnswering.current = true;
    try {
      await send(answer);
      return true;
    } catch (error) {
      onFailure(error);
      return false;
    } finally {
      isAnswering.current = false;
      // Otherwise the mutation would keep what was typed.
      worker.answer.reset();
    }
  };
}
