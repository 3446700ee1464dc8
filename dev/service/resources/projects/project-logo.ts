/*
 * Takes over an app icon as the project's logo, provided there is none yet.
 */
import { z } from 'zod';
import { post, type Route } from '../../core/routes.ts';
import { addPicture } from '../stored-files.ts';

const largestLogo = 250_000;

const FoundApp = z.object({
  platform: z.enum(['ANDROID', 'IOS']),
  target: z.string().min(1).max(200),
  imageBase64: z.base64().optional(),
});

export const projectLogoRoutes: Route[] = [
  /** An app's own icon becomes the logo of a project that has none. */
  post(
    '/api/projects/:projectId/logo/auto',
    { right: 'write', body: FoundApp, invalid: 'api.error.project.inputInvalid' },
    ({ project, user, body, db }) => {
      const bytes = Buffer.from(body.imageBase64 ?? '', 'base64');
      // A missing image decodes to zero bytes and ends here too. The limit applies to the decoded
      // bytes, and an unsuitable icon is no error, just not applied.
      if (project.logoKey || bytes.length === 0 || bytes.length > largestLogo) return { applied: false };
      db.projects.change(project, { logoKey: addPicture(db, project, user.id, 'image/png', bytes).key });
      return { applied: true };
    },
  ),
];
