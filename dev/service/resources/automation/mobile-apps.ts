/*
 * Keeps the list of mobile apps of a project, where project, platform and identifier together tell
 * one app from another. One POST serves both for adding and for saving, and the version that the
 * caller last read decides which of the two is meant. The schema checks the identifier by the rule
 * of its platform before the handler looks anything up.
 */
import { z } from 'zod';
import { executionTargetsSchema } from '../../../../shared/contracts/mobile-runs/execution-targets.ts';
import { Id, Moment } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { get, post, type Route } from '../../core/routes.ts';

const path = '/api/mobile-automation/apps';

const { androidPackage, iosBundleId } = executionTargetsSchema.shape;
/**
 * Keyed by the values of the platform field, so that the refinement below can pick the matching
 * rule directly.
 */
const identifier = { ANDROID: androidPackage, IOS: iosBundleId };

const App = z
  .object({
    projectId: Id,
    name: z.string().trim().min(1).max(100),
    platform: z.enum(['ANDROID', 'IOS']),
    appIdentifier: z.string().trim().min(1),
    launchActivity: z
      .string()
      .max(200)
      .transform((activity) => activity || null),
    expectedUpdatedAt: Moment.optional(),
  })
  .refine(({ platform, appIdentifier }) => identifier[platform].safeParse(appIdentifier).success)
  .refine(({ platform, launchActivity }) => platform === 'ANDROID' || !launchActivity);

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
      const known = db.mobileApps.where({ projectId, platform, appIdentifier }).first();
      // Covers three cases at once. A new app passes because both sides are undefined; a known app
      // without a version, or with an old one, is a conflict; so is a version sent for an app that
      // does not exist.
      if (known?.updatedAt !== expectedUpdatedAt) refuse(409, 'api.error.mobileApp.versionConflict');
      return known ? db.mobileApps.change(known, app) : db.mobileApps.add(app);
    },
  ),
];
