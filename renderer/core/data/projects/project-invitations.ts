import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { z } from 'zod';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { desktopApiService as service } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { desktopQueryKeys } from '../query-keys.ts';

export const projectInviteSchema = z.object({
  email: z.string().trim().pipe(z.email('profile.deletion.emailInvalid')),
  role: z.enum(['VIEWER', 'QA', 'ADMIN']),
});
export type ProjectInvite = z.infer<typeof projectInviteSchema>;

export function useProjectInvitations(projectId: string, enabled: boolean) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const queryKey = desktopQueryKeys.invitations(scope, projectId);
  const refresh = () => invalidate(client, queryKey);

  const invitations = useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey,
    queryFn: async () => (await service.fetchProjectInvitations(projectId)).data,
    enabled: enabled && projectId !== '',
  });
  const createInvitation = useMutation({
    mutationFn: async (invite: ProjectInvite) =>
      (await service.createProjectInvitation(projectId, invite)).data,
    onSettled: refresh,
  });
  const resendInvitation = useMutation({
    mutationFn: async (invitationId: string) =>
      (await service.resendProjectInvitation(projectId, invitationId)).data,
    onSettled: refresh,
  });
  const revokeInvitation = useMutation({
    mutationFn: async (invitationId: string) =>
      (await service.revokeProjectInvitation(projectId, invitationId)).data,
    onSettled: refresh,
  });
  return { invitations, createInvitation, resendInvitation, revokeInvitation, invalidate: refresh };
}
