/*
 * Lists a project's mobile apps and saves them through a single route that both adds and changes.
 * Project, platform and identifier together decide which app is meant.
 */
import { z } from 'zod';
import { Id, Moment } from '../core/input.ts';
import { refuse } from '../core/refusal.ts';
import { get, post, type Route } from '../core/routes.ts';

const path = '/api/mobile-automation/apps';

/**
 * A missing, null or empty launchActivity is stored as null.
 */
const App = z.object({
  projectId: Id,
  name: z.string().trim().min(1).max(100),
  platform: z.enum(['ANDROID', 'IOS']),
  appIdentifier: z.string().trim().min(1).max(200),
  launchActivity: z
    .string()
    .max(200)
    .nullish()
    .transform((activity) => activity || null),
  expectedUpdatedAt: Moment.optional(),
});

export const mobileAppRoutes: Route[] = [
  get(path, { right: 'read' }, ({ project, db }) => db.mobileApps.where({ projectId: project.id }).all()),

  /** Registers an app or, with the version last read, saves the one of this platform and identifier. */
  post(
    path,
    {
      right: 'write',
      readOnly: 'api.error.mobileApp.projectReadOnly',
      body: App,
      invalid: 'api.error.mobileApp.inputInvalid',
    },
    ({ body: { expectedUpdatedAt, ...app }, db }) => {
      const { projectId, platform, appIdentifier } = app;
      // Only Android apps may name a launch activity.
      if (platform === 'IOS' && app.launchActivity) refuse(400, 'api.error.mobileApp.inputInvalid');
      const known = db.mobileApps.where({ projectId, platform, appIdentifier }).first();
      // Covers both cases at once: with no such app and no version, undefined equals undefined and
      // the app is added. An existing app sent without its version, or a version for an unknown
      // app, gives 409.
      if (known?.updatedAt !== expectedUpdatedAt) refuse(409, 'api.error.mobileApp.versionConflict');
      return known ? db.mobileApps.change(known, app) : db.mobileApps.add(app);
    },
  ),
];
