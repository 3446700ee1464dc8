import type { Paged } from '../paged.ts';
import { shapes } from '../reply-shapes.ts';
import type { ServiceCalls } from '../service-calls.ts';
import type {
  InvitedRole,
  Project,
  ProjectCreateInput,
  ProjectInvitation,
  ProjectMember,
  ProjectUpdateInput,
} from './project-records.ts';

/** Projects, their members and invitations. */
export function projectRequests({ get, post, patch, delete: remove }: ServiceCalls) {
  return {
    fetchProjects: (params: { page?: number; size?: number; search?: string } = {}) =>
      get<Paged<Project>>('/projects', params, { shape: shapes.titledPage }),
    fetchProject: (id: string) => get<Project>(`/projects/${id}`, undefined, { shape: shapes.titled }),
    createProject: (body: ProjectCreateInput) => post<Project>('/projects', body, { shape: shapes.titled }),
    updateProject: (id: string, body: ProjectUpdateInput) =>
      patch<Project>(`/projects/${id}`, body, undefined, { shape: shapes.titled }),
    deleteProject: (id: string, body: { confirmationTitle: string }) =>
      remove(`/projects/${id}`, undefined, body),

    fetchProjectMembers: (projectId: string) =>
      get<ProjectMember[] | null>(`/projects/${projectId}/members`, undefined, { shape: shapes.members }),
    fetchProjectInvitations: (projectId: string) =>
      get<ProjectInvitation[]>(`/projects/${projectId}/invitations`, undefined, {
        shape: shapes.invitations,
      }),
    createProjectInvitation: (projectId: string, body: { email: string; role: InvitedRole }) =>
      post<{ emailDelivered: boolean }>(`/projects/${projectId}/invitations`, body),
    resendProjectInvitation: (projectId: string, invitationId: string) =>
      post(`/projects/${projectId}/invitations/${invitationId}/resend`),
    revokeProjectInvitation: (projectId: string, invitationId: string) =>
      remove(`/projects/${projectId}/invitations/${invitationId}`),
    fetchInvitationPreview: (token: string) => get(`/invitations/${token}`),
    acceptInvitation: (token: string) => post(`/invitations/${token}/accept`),
  };
}
