/*
 * Defines projects and what hangs from them, namely members, invitations and tags, with the rules
 * by which records.ts opens their tables. The project rules name no table above them, while the
 * other rows carry a project's id.
 */
import { z } from 'zod';
import type { Row, TableRules } from '../core/table.ts';

export type Project = Row & {
  /** The owner. */
  userId: string;
  title: string;
  description: string;
  status: 'ACTIVE' | 'ARCHIVED';
  logoKey: string | null;
  androidPackage: string | null;
  iosBundleId: string | null;
  webUrl: string | null;
  slackWebhookUrl: string | null;
};

/**
 * One name serves as value and type: the value can check input at run time, and the type is
 * derived from it, so the two cannot drift apart.
 */
export const Role = z.enum(['OWNER', 'ADMIN', 'EDITOR', 'VIEWER']);
export type Role = z.infer<typeof Role>;

/** The owner is a member too, with role OWNER. */
export type Member = Row & { projectId: string; userId: string; role: Role };

export type Invitation = Row & {
  projectId: string;
  email: string;
  /**
   * OWNER is absent, so an invitation cannot offer ownership.
   */
  role: 'VIEWER' | 'EDITOR' | 'ADMIN';
  status: 'PENDING' | 'ACCEPTED';
  deliveryStatus: 'SENT' | 'FAILED' | 'QUEUED';
  lastDeliveredAt: string | null;
  lastDeliveryError: string | null;
  expiresAt: string;
};

export type Tag = Row & { projectId: string; name: string; createdById: string | null };

export const projects: TableRules<Project> = {
  prefix: 'prj',
  order: 'newest',
  missing: 'api.error.project.notFound',
  stale: 'api.error.project.versionConflict',
};
export const members: TableRules<Member> = {
  prefix: 'mbr',
  belongsTo: { projectId: 'projects', userId: 'users' },
  missing: 'api.error.projectMember.notFound',
};
export const invitations: TableRules<Invitation> = { prefix: 'inv', belongsTo: { projectId: 'projects' } };
/**
 * Changing or removing a tag names `mapping`, the version that analysis.ts checks before it links
 * designs; creating one names nothing.
 */
export const tags: TableRules<Tag> = {
  prefix: 'tag',
  belongsTo: { projectId: 'projects' },
  moves: { change: ['mapping'], remove: ['mapping'] },
  missing: 'api.error.tag.notFound',
  stale: 'api.error.tag.versionConflict',
};
