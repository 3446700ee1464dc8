import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { automationQueryKeys } from '../../core/data/mobile-runs/automation-query-keys.ts';
import { mobileAutomationApi } from '../../core/data/mobile-runs/mobile-automation-api.ts';
import type {
  ReflectionRequest,
  ReflectionSelection,
} from '../../core/data/mobile-runs/reflection-records.ts';
import { refreshTestResults } from '../../core/data/test-records/refresh-test-results.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../core/transport/desktop-scope.ts';

/** What an attempt's result would change in a record, and the mutation that applies it. */
export function useReflectionPreview(
  projectId: string,
  runId: string,
  selection: ReflectionSelection,
  enabled: boolean,
) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const refresh = () => refreshTestResults(client, scope);

  const preview = useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: [...automationQueryKeys.root(scope, projectId), 'reflection-preview', runId, selection],
    queryFn: async () => {
      const reply = await mobileAutomationApi.reflectionPreview(runId, selection);
      const isAskedFor =
        reply.projectId === projectId &&
        reply.runId === runId &&
        reply.recordId === selection.testCaseRecordId &&
        reply.attemptId === selection.attemptId &&
        reply.testRunnerId === selection.testRunnerId;
      if (!isAskedFor) throw new Error('REFLECTION_CONTEXT_MISMATCH');
      return reply;
    },
    enabled: enabled && Object.values(selection).every(Boolean),
  });
  const apply = useMutation({
    mutationFn: (request: ReflectionRequest) => mobileAutomationApi.reflect(runId, request),
    onSettled: () => void refresh(),
  });
  return { preview, apply, refresh };
}
