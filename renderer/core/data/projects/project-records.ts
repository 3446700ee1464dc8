import type { ProjectRole } from '../../../../shared/contracts/project-rights.ts';
import type { UpdatedAt } from '../version-tokens.ts';

export type ProjectStatus = 'ACTIVE' | 'ARCHIVED';

export type Project = {
  id: string;
  /** The owner. */
  userId: string;
  title: string;
  description?: string | null;
  status: ProjectStatus;
  logoKey: string | null;
  androidPackage: string | null;
  iosBundleId: string | null;
  webUrl: string | null;
  slackWebhookConfigured?: boolean;
  updatedAt: UpdatedAt;
};

type ExecutionTargetFields = Pick<Project, 'webUrl' | 'androidPackage' | 'iosBundleId'>;

export type ProjectCreateInput = ExecutionTargetFields & {
  title: string;
  description: string;
  idempotencyKey: string;
};

/** What can be changed in a project. */
export type ProjectFields = ExecutionTargetFields & {
  title: string;
  description: string | null;
  status: ProjectStatus;
  logoKey: string | null;
  /** Null removes the webhook; the stored address never comes back. */
  slackWebhookUrl: string | null;
};

/** What is left out stays as it is. */
export type ProjectUpdateInput = Partial<ProjectFields> & { expectedUpdatedAt?: UpdatedAt };

export type ProjectMember = {
  /** Names the membership in requests; people are compared by `userId`. */
  id: string;
  userId: string;
  role: ProjectRole;
  createdAt: string;
  user: { id: string; name: string; email: string; profileImageUrl?: string | null };
};

/** Roles that a person can be invited with; the service lists an invited QA as EDITOR. */
export type InvitedRole = 'VIEWER' | 'QA' | 'ADMIN';

export type ProjectInvitation = {
  id: string;
  email: string;
  role: 'VIEWER' | 'EDITOR' | 'ADMIN';
  /** Only PENDING ones are shown. */
  status: string;
  /** SENT, FAILED, or anything else for "not sent yet". */
  deliveryStatus: string;
  lastDeliveredAt: string | null;
  lastDeliveryError: string | null;
  expiresAt: string;
  updatedAt: UpdatedAt;
};
