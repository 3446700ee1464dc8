import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import type { WebRun } from '../../../../shared/contracts/web-runs/web-run.ts';
import { invalidate } from '../../../core/data/cached-views.ts';
import { nativeWebRunPort } from '../../../core/data/web-runs/native-web-run-port.ts';
import { useCancelWebRun } from '../../../core/data/web-runs/use-web-run-detail.ts';
import { nativeWebRunKeys } from '../../../core/data/web-runs/web-run-keys.ts';

type Options = {
  projectId: string;
  run: WebRun | undefined;
  /** The run's browser is on this computer. */
  isLocal: boolean;
  readDetail: () => Promise<unknown>;
  readContext: () => Promise<unknown>;
};

/** Stops a run: through the main process if its browser is on this computer, otherwise through the service. */
export function useRunStop({ projectId, run, isLocal, readDetail, readContext }: Options) {
  const client = useQueryClient();
  const cancel = useCancelWebRun(projectId);
  const [isStopping, setIsStopping] = useState(false);
  const [isUnconfirmed, setIsUnconfirmed] = useState(false);
  const underWay = useRef(false);

  const stopHere = async () => {
    await nativeWebRunPort.stop().catch(() => setIsUnconfirmed(true));
    await readDetail();
  };
  const cancelThere = async ({ id: runId, version: expectedVersion }: WebRun) => {
    const input = { expectedVersion, idempotencyKey: crypto.randomUUID() };
    // The mutation has shown its failure; the right to cancel may have gone.
    await cancel.mutateAsync({ runId, input }).catch(readContext);
  };
  const stop = async () => {
    if (!run || underWay.current) return;
    underWay.current = true;
    setIsStopping(true);
    setIsUnconfirmed(false);
    await (isLocal ? stopHere() : cancelThere(run));
    void invalidate(client, nativeWebRunKeys.all);
    underWay.current = false;
    setIsStopping(false);
  };
  return { stop, isStopping, isUnconfirmed };
}
