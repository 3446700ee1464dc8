import { useState } from 'react';
import type {
  FailureAnalysisContext,
  FailureAnalysisRequest,
} from '../../core/data/failure-analysis/failure-analysis-records.ts';
import { useFailureAnalysis } from '../../core/data/failure-analysis/use-failure-analysis.ts';
import { DISCOVERY_MODEL_ID } from '../../core/data/model-probes/model-probe.ts';
import { useModelProbe } from '../../core/data/model-probes/use-model-probe.ts';
export type AnalysisPanelProps = { context: FailureAnalysisContext; enabled: boolean };

/** The state of the panel, from the evidence to the probe of the model and the one analysis that may be requested. */
export function useAnalysisPanel({ context, enabled }: AnalysisPanelProps) {
  const [isOpened, setIsOpened] = useState(false);
  const [analysisId, setAnalysisId] = useState('');
  /** Each analysis costs money, so a panel requests only one. */
  const [hasAsked, setHasAsked] = useState(false);
  const probing = useModelProbe(context.projectId);
  const analysis = useFailureAnalysis(context, analysisId, enabled && isOpened);
  const { preview, evidence, result, request, isRequesting, unanswered } = analysis;
  const isBusy = probing.isProbing || isRequesting;
  const canAsk =
    enabled && !isBusy && !unanswered && !hasAsked && !preview.isError && evidence?.analysisEnabled === true;

  const send = (body: FailureAnalysisRequest) => {
    if (analysis.isBeingSent()) return;
    request.mutate(body, {
      onSuccess: ({ id }) => {
        setHasAsked(true);
        setAnalysisId(id);
      },
    });
  };

  return {
    ...analysis,
    isOpened,
    open: () => setIsOpened(true),
    analysisId,
    chooseAnalysis: (id: string) => {
      request.reset();
      setAnalysisId(id);
    },
    failure: request.error ?? probing.failure ?? preview.error ?? result.error,
    enabled,
    isBusy,
    canAsk,
    hasAsked,
    receipt: probing.receipt,
    isProbing: probing.isProbing,
    probe: () => canAsk && probing.probe(),
    submit: () => {
      if (!canAsk || !evidence || !probing.receipt) return;
      send({
        ...context,
        model: DISCOVERY_MODEL_ID,
        probeId: probing.receipt.probeId,
        confirmedAnalysis: true,
        expectedEvidenceHash: evidence.evidenceHash,
        idempotencyKey: crypto.randomUUID(),
      });
    },
    /** Sends the same request once more; the service knows it and doesn't ask the model again. */
    recover: () => unanswered && enabled && send(unanswered),
  };
}

export type AnalysisPanel = ReturnType<typeof useAnalysisPanel>;
