import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { invalidate } from '../../../core/data/cached-views.ts';
import {
  isGenerationRefused,
  useCancelWebScriptGeneration,
  useCreateWebScriptGeneration,
  useWebScriptGeneration,
} from '../../../core/data/web-runs/use-web-script-generations.ts';
import { webCredentialPort } from '../../../core/data/web-runs/web-credential-port.ts';
import { webExecutionKeys, webScriptGenerationKeys } from '../../../core/data/web-runs/web-run-keys.ts';
import type { WebScriptGenerationRequest } from '../../../core/data/web-runs/web-script-generation.ts';
import { isCancelled, statusOf } from '../../../core/transport/request-failure.ts';
import { useGenerationLookup } from './use-generation-lookup.ts';
import { useGenerationPointer } from './use-generation-pointer.ts';

type Options = {
  projectId: string;
  recordId: string;
  /** Empty until it is known. */
  testCaseId: string;
  opened: boolean;
  canCancel: boolean;
};

const isDenial = (error: unknown) => [401, 403].includes(statusOf(error) ?? 0);

/**
 * Generates one script at a time for each test record, and finds a running generation again after the dialog has
 * closed.
 */
export function useWebScriptGenerationProgress({ projectId, recordId, testCaseId, ...options }: Options) {
  const { opened, canCancel } = options;
  const client = useQueryClient();
  const identity = useQuery({
    queryKey: ['web-generation-progress-identity', projectId],
    queryFn: webCredentialPort.identity,
    enabled: opened && projectId !== '',
    networkMode: 'always',
    retry: false,
    gcTime: 0,
  });
  const scope =
    identity.data && testCaseId ? { ...identity.data, projectId, recordId, testCaseId } : undefined;
  const { scopeKey, pointer, isStored, keep, drop } = useGenerationPointer(scope);
  const idempotencyKey = pointer?.idempotencyKey ?? '';

  const [missing, setMissing] = useState<Error | null>(null);
  const lookup = useGenerationLookup(projectId, {
    ...{ scopeKey, pointer, opened },
    onMissing: (missed) => {
      drop(missed);
      if (!missed.cancelRequested) setMissing(new Error('WEB_GENERATION_MISSING'));
    },
  });
  const { generationId } = lookup;
  const detail = useWebScriptGeneration(projectId, generationId, opened, scopeKey);
  const job = detail.data;
  const noteFound = useEffectEvent(() => pointer && keep({ ...pointer, generationId }));
  useEffect(() => {
    if (generationId) noteFound();
  }, [generationId]);

  const creation = useCreateWebScriptGeneration(projectId);
  const cancellation = useCancelWebScriptGeneration(projectId);
  const request = useRef({ idempotencyKey: '', abort: () => {} });
  const [sent, setSent] = useState({ idempotencyKey: '', instructions: '' });

  const hasEnded = job !== undefined && job.status !== 'GENERATING';
  const isCancelMoot = hasEnded && !isDenial(cancellation.error);
  const creationError = isCancelled(creation.error) ? null : creation.error;
  const error =
    identity.error ??
    (job ? detail.error : lookup.failure) ??
    (isCancelMoot ? null : cancellation.error) ??
    (!pointer || isDenial(creationError) ? (creationError ?? missing) : null);
  const accessDenied = isDenial(error);
  const isNotBegun = !pointer && error !== null && error === (creationError ?? missing);
  const receipt = pointer && !accessDenied ? job : undefined;
  const active = pointer !== null && (!receipt || receipt.status === 'GENERATING');

  const noteEnd = useEffectEvent(() =>
    invalidate(client, webScriptGenerationKeys.project(projectId), webExecutionKeys.project(projectId)),
  );
  const end = receipt && hasEnded ? `${idempotencyKey} ${receipt.status}` : '';
  useEffect(() => {
    if (end) void noteEnd();
  }, [end]);

  // A cancellation that was requested before the generation was found is sent afterwards.
  const [cancelCount, setCancelCount] = useState(0);
  const sentCancel = useRef('');
  const isCancelDue =
    opened && canCancel && pointer?.cancelRequested === true && receipt?.status === 'GENERATING';
  const dueCancel = isCancelDue ? `${receipt.id} ${cancelCount}` : '';
  const sendCancel = useEffectEvent(() => {
    if (sentCancel.current === dueCancel) return;
    sentCancel.current = dueCancel;
    cancellation.mutate(generationId);
  });
  useEffect(() => {
    if (dueCancel) sendCancel();
  }, [dueCancel]);

  async function start(input: Omit<WebScriptGenerationRequest, 'idempotencyKey'>) {
    if (!scope || active) return;
    const controller = new AbortController();
    const begun = {
      schemaVersion: 1 as const,
      scope,
      environmentId: input.environmentId,
      idempotencyKey: crypto.randomUUID(),
      generationId: null,
      createdAt: new Date().toISOString(),
      cancelRequested: false,
    };
    keep(begun);
    setSent({ idempotencyKey: begun.idempotencyKey, instructions: input.instructions });
    setMissing(null);
    cancellation.reset();
    request.current = { idempotencyKey: begun.idempotencyKey, abort: () => controller.abort() };
    try {
      await creation.mutateAsync({
        input: { ...input, idempotencyKey: begun.idempotencyKey },
        signal: controller.signal,
      });
    } catch (error) {
      // After any other failure the model may still be writing: the look-up will tell.
      if (isGenerationRefused(error)) drop(begun);
    }
  }

  function cancel() {
    if (!canCancel || accessDenied || !pointer || cancellation.isPending) return;
    keep({ ...pointer, cancelRequested: true });
    if (request.current.idempotencyKey === idempotencyKey) request.current.abort();
    setCancelCount((count) => count + 1);
  }

  function refresh() {
    cancellation.reset();
    void identity.refetch();
    if (job) void detail.refetch();
    else if (pointer) void lookup.lookAgain();
  }

  return {
    ...{ scopeKey, pointer, receipt, active, error, accessDenied, start, cancel, refresh },
    /** The service has refused the last generation or never heard of it. */
    isNotBegun,
    ready: scope !== undefined,
    persistenceAvailable: isStored,
    cancelling: cancellation.isPending,
    originInstructions: sent.idempotencyKey === idempotencyKey ? sent.instructions : undefined,
  };
}
