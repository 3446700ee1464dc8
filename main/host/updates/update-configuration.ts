import { z } from 'zod';
import { HttpOrigin } from '../../../shared/contracts/http-origin.ts';
import { UpdateError } from './update-error.ts';

export const ReleaseChannel = z.enum(['development', 'stable']);

/** Where this build finds its releases, and the Ed25519 key (PEM) that has to have signed them. */
export const UpdateConfiguration = z.object({
  origin: HttpOrigin.startsWith('https://'),
  channel: ReleaseChannel,
  publicKey: z.string(),
});
export type UpdateConfiguration = z.infer<typeof UpdateConfiguration>;

const PackageDescription = z.object({ vostrelUpdate: UpdateConfiguration });

export function readUpdateConfiguration(readPackageDescription: () => unknown): UpdateConfiguration {
  try {
    return PackageDescription.parse(readPackageDescription()).vostrelUpdate;
  } catch (cause) {
    throw new UpdateError('UPDATE_CONFIGURATION_INVALID', { cause });
  }
}
