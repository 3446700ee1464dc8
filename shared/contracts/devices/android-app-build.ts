import { z } from 'zod';
import { Sha256Hex } from '../primitives.ts';
import { isDistinct, rule } from '../record-rule.ts';

const packageName = /^[A-Za-z][A-Za-z0-9_]*(?:\.[A-Za-z][A-Za-z0-9_]*)+$/;

const Apk = z.strictObject({
  name: z
    .string()
    .max(200)
    .regex(/^[A-Za-z0-9_.+-]*\.apk$/),
  sha256: Sha256Hex,
});

/** Exactly which build of an app a device has: every file of it by its digest. */
export const AndroidAppBuildIdentity = z.strictObject({
  schemaVersion: z.literal(1),
  platform: z.literal('ANDROID'),
  packageName: z.string().max(200).regex(packageName),
  apks: z
    .array(Apk)
    .min(1)
    .max(200)
    .check(
      rule((apks) => {
        const names = apks.map(({ name }) => name);
        return isDistinct(names) && names.includes('base.apk');
      }, 'APK_IDENTITY_INVALID'),
    ),
});
export type AndroidAppBuildIdentity = z.infer<typeof AndroidAppBuildIdentity>;

/** The fingerprint isn't checked here; whoever relies on it has to compute it again. */
export const AndroidAppBuild = z.strictObject({ ...AndroidAppBuildIdentity.shape, fingerprint: Sha256Hex });
export type AndroidAppBuild = z.infer<typeof AndroidAppBuild>;
