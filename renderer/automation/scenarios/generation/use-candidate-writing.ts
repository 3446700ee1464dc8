import { useRef } from 'react';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { isRefusedByService } from '../../../core/transport/is-refused-by-service.ts';
import { requestFingerprint, requestFor, type Wish } from './generation-request.ts';
import type { ScenarioGenerationWork } from './use-scenario-generation.ts';

/** Has a candidate written, which costs money unless an earlier result can be reused. */
export function useCandidateWriting(work: ScenarioGenerationWork) {
  const { projectId, testCaseId, setup, mapping, choices, choose, candidate, probing, generate } = work;
  const { language } = useTranslation();
  const isRunning = useRef(false);

  const wishFor = (reuseOnly: boolean): Wish | undefined =>
    setup.data &&
    mapping && {
      content: {
        projectId,
        testCaseId,
        mappingRef: mapping.id,
        model: DISCOVERY_MODEL_ID,
        expectedSourceHash: setup.data.sourceHash,
        locale: language,
      },
      reuseOnly,
      generationPolicy: setup.data.generationPolicy,
    };

  // With the key of a failed request, the service would only repeat the failure.
  const hasFailed = candidate.data?.status === 'FAILED' && candidate.data.id === choices.sent?.generationId;
  const sent = hasFailed ? undefined : choices.sent;
  const wish = wishFor(false);
  const isUnanswered =
    wish !== undefined && sent?.fingerprint === requestFingerprint(wish) && !sent.generationId;

  async function write(reuseOnly: boolean): Promise<void> {
    const wish = wishFor(reuseOnly);
    const next = wish && requestFor(wish, probing.receipt?.probeId, sent);
    if (!next || isRunning.current) return;
    isRunning.current = true;
    choose({ sent: next });
    try {
      const { id: generationId } = await generate.mutateAsync(next.request);
      choose({ sent: { ...next, generationId }, generationId });
    } catch (error) {
      if (isRefusedByService(error)) choose({ sent: undefined });
    } finally {
      isRunning.current = false;
    }
  }

  const canReuse = !work.isLocked && mapping !== undefined && !setup.error;
  return {
    canReuse,
    /** A request that got no answer needs no new probe: its candidate may exist already. */
    canGenerate: canReuse && (probing.receipt !== undefined || isUnanswered),
    generate: () => write(false),
    reuse: () => write(true),
  };
}

export type CandidateWriting = ReturnType<typeof useCandidateWriting>;
