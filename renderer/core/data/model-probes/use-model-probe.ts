import { useIsMutating, useMutation, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { serviceNow } from '../../../../shared/contracts/service-time.ts';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { isRefusedByService } from '../../transport/is-refused-by-service.ts';
import { useCachedState } from '../cached-state.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { createModelProbe, DISCOVERY_MODEL_ID, isProbeValid, type ModelProbeReply } from './model-probe.ts';

type Known = {
  receipt?: ModelProbeReply;
  /** Of a probe that may have been charged although no reply came. */
  unansweredKey?: string;
};

/** The project's proof that the model answers. It has been paid for, so it serves every screen until it expires. */
export function useModelProbe(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const key = [...desktopQueryKeys.project(scope, projectId), 'model-probe'];
  const [{ receipt, unansweredKey }, change] = useCachedState<Known>(key, {});
  const isProbing = useIsMutating({ mutationKey: key }) > 0;

  const { mutate, error } = useMutation({
    mutationKey: key,
    mutationFn: async () => {
      const idempotencyKey = unansweredKey ?? crypto.randomUUID();
      change({ receipt: undefined, unansweredKey: idempotencyKey });
      const body = { model: DISCOVERY_MODEL_ID, contractVersion: '1', idempotencyKey } as const;
      change({ receipt: await createModelProbe(projectId, body), unansweredKey: undefined });
    },
    onError: (error) => {
      if (isRefusedByService(error)) change({ unansweredKey: undefined });
    },
  });

  const expire = useEffectEvent(() => change({ receipt: undefined }));
  useEffect(() => {
    if (!receipt) return;
    const timer = setTimeout(expire, receipt.expiresAt - serviceNow());
    return () => clearTimeout(timer);
  }, [receipt]);

  return {
    receipt: receipt && isProbeValid(receipt) ? receipt : undefined,
    isProbing,
    /** Why the last attempt of this screen failed. */
    failure: error,
    probe: () => {
      if (client.isMutating({ mutationKey: key }) === 0) mutate();
    },
  };
}
