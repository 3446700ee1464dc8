/*
 * Asks the API for a project and picks the app identifier for the requested platform. The caller
 * gets a well-formed identifier or a DesignCaptureError whose code tells an unreadable project
 * from a missing app.
 */
import { z } from 'zod';
import type { DesignCaptureStartRequest } from '../../../shared/contracts/devices/design-capture.ts';
import {
  executionTargetFor,
  executionTargetsSchema,
} from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { DesignCaptureError } from './design-capture-error.ts';

const targetRules = {
  ANDROID: executionTargetsSchema.shape.androidPackage,
  IOS: executionTargetsSchema.shape.iosBundleId,
};

/** The app that the project is tested with on the platform. */
export async function findTargetApp(
  auth: Pick<DesktopAuth, 'requestApi'>,
  { projectId, platform }: DesignCaptureStartRequest,
): Promise<string> {
  const { status, data } = await auth.requestApi({ path: `/api/projects/${encodeURIComponent(projectId)}` });
  // Built anew for each call because the id must equal the requested one; a reply about another
  // project counts as unavailable.
  const ProjectReply = z.object({
    data: z.object({
      id: z.literal(projectId),
      androidPackage: z.string().nullish(),
      iosBundleId: z.string().nullish(),
    }),
  });
  const { data: reply } = ProjectReply.safeParse(data);
  if (status !== 200 || !reply) throw new DesignCaptureError('PROJECT_UNAVAILABLE');
  const target = executionTargetFor(reply.data, platform);
  // The reply's schema takes any string, so an identifier that breaks the platform's rule is
  // caught here and treated like a missing one.
  if (!target || !targetRules[platform].safeParse(target).success) {
    throw new DesignCaptureError('TARGET_MISSING');
  }
  return target;
}
