import { z } from 'zod';
import { AndroidActivity } from '../../../../shared/contracts/devices/android-activity.ts';
import { AndroidPackage, IosBundleId } from '../../../../shared/contracts/mobile-runs/execution-targets.ts';

const name = z.string().trim().min(1).max(100);
const none = z.literal('', 'Invalid Android launch activity');

function identifier(rule: z.ZodType<string, string>) {
  return z
    .string()
    .trim()
    .refine((text) => rule.safeParse(text).success, 'Invalid application identifier');
}

/** What a tester enters to register an app, or to change it. */
export const mobileAppRegistrationSchema = z.discriminatedUnion('platform', [
  z.strictObject({
    platform: z.literal('ANDROID'),
    name,
    appIdentifier: identifier(AndroidPackage),
    launchActivity: z.string().trim().pipe(none.or(AndroidActivity)).default(''),
  }),
  z.strictObject({
    platform: z.literal('IOS'),
    name,
    appIdentifier: identifier(IosBundleId),
    launchActivity: z.string().trim().pipe(none).default(''),
  }),
]);
export type MobileAppRegistrationValues = z.infer<typeof mobileAppRegistrationSchema>;
export type MobileAppRegistrationInput = z.input<typeof mobileAppRegistrationSchema>;
