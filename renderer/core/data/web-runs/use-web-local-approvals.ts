import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { WebCredentialRequestScope } from '../../../../shared/contracts/web-runs/web-credentials.ts';
import type {
  WebLocalApproval,
  WebLocalApprovalReply,
} from '../../../../shared/contracts/web-runs/web-local-approvals.ts';
import { invalidate } from '../cached-views.ts';
import { WebLocalApprovalError, webLocalApprovalPort } from './web-local-approval-port.ts';

type Scope = WebCredentialRequestScope | undefined;

export const WEB_LOCAL_APPROVALS_KEY = ['native-web-local-approvals'];
const approvalsKey = (scope: Scope) => [...WEB_LOCAL_APPROVALS_KEY, scope];

/** The local addresses that an environment's runs may reach from this computer. */
export function useWebLocalApprovals(scope: Scope, enabled: boolean) {
  return useQuery({
    queryKey: approvalsKey(scope),
    queryFn: () => ask(scope, webLocalApprovalPort.list),
    enabled: enabled && scope !== undefined,
    networkMode: 'always',
    retry: false,
    staleTime: 0,
    gcTime: 0,
  });
}

/** Takes the consent for one origin back; the next run asks again. */
export function useRevokeWebLocalApproval(scope: Scope) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (origin: string) =>
      ask(scope, (asked) => webLocalApprovalPort.revoke({ scope: asked, origin })),
    onSuccess: () => invalidate(client, approvalsKey(scope)),
  });
}

async function ask(
  scope: Scope,
  call: (scope: WebCredentialRequestScope) => Promise<WebLocalApprovalReply>,
): Promise<WebLocalApproval[]> {
  if (!scope) throw new WebLocalApprovalError('webLocalApproval.failed');
  const reply = await call(scope);
  if (!reply.ok) throw new WebLocalApprovalError(reply.messageKey);
  return reply.entries;
}
