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

/** Answers a question of the run. One that was settled meanwhile is refused. */
export function useAnswer({ worker, run, ids, onFailure }: Options) {
  const isAnswering = useRef(false);

  async function send(question: DiscoveryQuestion, action: InteractionAction, localInputs?: LocalInputs) {
    const { data, error } = await run.refetch();
    const interaction = error ? null : data?.interaction;
    const isOpen =
      interaction?.status === 'PENDING' && interaction.interactionRef === question.interactionRef;
    if (!data || !isOpen) throw new DiscoveryContractError('VERSION_CONFLICT');
    const { interactionRef, version: interactionVersion } = interaction;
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

  return async (question: DiscoveryQuestion, action: InteractionAction, localInputs?: LocalInputs) => {
    if (isAnswering.current) return false;
    isAnswering.current = true;
    try {
      await send(question, action, localInputs);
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
