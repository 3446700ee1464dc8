/*
 * Manages projects from creation to deletion, including the handover to a new owner. A project's
 * owner is recorded twice, in its userId and as an OWNER membership, and creating and transferring
 * write both. Naming an Android or iOS app as a target also registers it among the project's
 * mobile apps. Answers that carry a project go through one view that holds back the webhook
 * address.
 */
import { z } from 'zod';
import {
  type ExecutionTargets,
  executionTargetsSchema,
} from '../../../../shared/contracts/mobile-runs/execution-targets.ts';
import { Id, Moment, Page, Uuid } from '../../core/input.ts';
import { paged } from '../../core/paging.ts';
import { type RefusalKey, refuse } from '../../core/refusal.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { mustBeUploaded } from '../stored-files.ts';

/** Empty and null both mean that the project is not tested there. */
const target = (field: keyof ExecutionTargets, invalid: RefusalKey) =>
  z
    .string()
    .refine((text) => executionTargetsSchema.shape[field].safeParse(text).success, invalid)
    .nullable()
    .transform((text) => text?.trim() || null);

/**
 * Titles are measured after trimming, so one made of spaces counts as missing.
 */
const Fields = z.object({
  title: z.string().trim().min(1, 'api.error.project.nameRequired').max(200, 'api.error.project.nameTooLong'),
  description: z.string().max(5000, 'api.error.project.descriptionTooLong'),
  androidPackage: target('androidPackage', 'api.error.project.androidPackageInvalid'),
  iosBundleId: target('iosBundleId', 'api.error.project.iosBundleIdInvalid'),
  webUrl: target('webUrl', 'api.error.project.webUrlInvalid'),
});

/**
 * Every field may be left out, and one left out stays unchanged; null is what clears a target, the
 * webhook or the logo.
 */
const Changes = Fields.extend({
  status: z.enum(['ACTIVE', 'ARCHIVED']),
  slackWebhookUrl: z.url({ protocol: /^https$/, error: 'api.error.slack.webhookInvalid' }).nullable(),
  logoKey: z.string().nullable(),
  expectedUpdatedAt: Moment,
}).partial();

const invalid = 'api.error.project.inputInvalid';

export const projectRoutes: Route[] = [
  get('/api/projects', { query: Page.extend({ search: z.string().optional() }) }, ({ query, user, db }) => {
    // The list follows memberships, so it holds projects the user joined as well as those they
    // own.
    const joined = db.members.where({ userId: user.id }).all();
    const mine = db.projects.where({ id: joined.map((member) => member.projectId) });
    return paged(mine.containing(query.search, 'title', 'description'), query, (found) =>
      found.map(shownProject),
    );
  }),

  post(
    '/api/projects',
    {
      body: Fields.extend({ idempotencyKey: Uuid }),
      invalid,
      once: 'api.error.project.idempotencyConflict',
    },
    ({ body: { idempotencyKey: _, ...fields }, user, db }) => {
      // Logo and webhook cannot be given on creation; they are set by a later change.
      const nothing = { logoKey: null, slackWebhookUrl: null };
      const project = addProject(db, { ...fields, ...nothing, userId: user.id, status: 'ACTIVE' });
      registerApps(db, project);
      return shownProject(project);
    },
  ),

  get('/api/projects/:projectId', { right: 'read' }, ({ project }) => shownProject(project)),

  patch(
    '/api/projects/:projectId',
    { right: 'manage', body: Changes, invalid },
    ({ project, body: { expectedUpdatedAt, ...changes }, db }) => {
      // Without a version, the change goes through unchecked against edits made in between.
      if (expectedUpdatedAt) db.projects.unchanged(project, expectedUpdatedAt);
      // Only a new logo needs an uploaded file behind it; null skips the check and removes the
      // logo.
      if (changes.logoKey) mustBeUploaded(db, project, changes.logoKey, 'api.error.project.logoInvalid');
      const changed = db.projects.change(project, changes);
      // The changed record is passed on, so an app registered now gets the new title. Clearing a
      // target leaves its registered app in place.
      if (changes.androidPackage || changes.iosBundleId) registerApps(db, changed);
      return shownProject(changed);
    },
  ),

  del(
    '/api/projects/:projectId',
    { right: 'own', body: z.object({ confirmationTitle: z.string() }) },
    ({ project, body, db }) => {
      // The title must match exactly, including case and spaces.
      if (body.confirmationTitle !== project.title)
        refuse(400, 'api.error.projectDeletion.confirmationInvalid');
      db.projects.remove(project);
    },
  ),

  post(
    '/api/projects/:projectId/transfer-ownership',
    {
      right: 'own',
      body: z.object({ newOwnerUserId: Id }),
      invalid: 'api.error.project.transferInputInvalid',
    },
    ({ project, user, body, db }) => {
      if (body.newOwnerUserId === user.id) refuse(409, 'api.error.project.alreadyOwner');
      const members = db.members.where({ projectId: project.id });
      const next = members.where({ userId: body.newOwnerUserId }).first();
      const former = members.where({ userId: user.id }).first();
      // Ownership passes only to someone who is already a member.
      if (!next) return refuse(404, 'api.error.project.transferTargetNotFound');
      // These writes belong together: role checks for administrators compare with project.userId,
      // while the member routes protect whoever holds the OWNER role. The former owner stays on as
      // an administrator.
      db.members.change(next, { role: 'OWNER' });
      if (former) db.members.change(former, { role: 'ADMIN' });
      db.projects.change(project, { userId: next.userId });
    },
  ),
];

export function addProject(db: Records, fields: Parameters<Records['projects']['add']>[0]): Project {
  const project = db.projects.add(fields);
  // Without this membership the project would be missing from its owner's own list.
  db.members.add({ projectId: project.id, userId: project.userId, role: 'OWNER' });
  return project;
}

/** The app that a project is tested with is one of its registered apps from then on. */
function registerApps(db: Records, { id: projectId, title, androidPackage, iosBundleId }: Project): void {
  const targets = { ANDROID: androidPackage, IOS: iosBundleId } as const;
  for (const platform of ['ANDROID', 'IOS'] as const) {
    const appIdentifier = targets[platform];
    const app = appIdentifier && { projectId, platform, appIdentifier };
    // Skips a platform without a target and an app already registered, so calling this again adds
    // no duplicates.
    if (!app || db.mobileApps.where(app).first()) continue;
    // Project titles may have 200 characters but app names only 100, hence the cut.
    db.mobileApps.add({ ...app, name: title.slice(0, 100), launchActivity: null });
  }
}

/** The webhook's address is a secret; clients learn only that there is one. */
function shownProject({ slackWebhookUrl, ...project }: Project) {
  // The address is taken out of the spread above, and a boolean stands in for it.
  return { ...project, slackWebhookConfigured: slackWebhookUrl !== null };
}
