import { z } from 'zod';
import { boundedText, Language, MobilePlatform } from '../primitives.ts';

export const ConsentPurpose = z.enum([
  'inspect',
  'worker',
  'discovery',
  'discovery-recovery',
  'discovery-waiting-recovery',
  'design-capture',
]);
export type ConsentPurpose = z.infer<typeof ConsentPurpose>;

/** Asks the user to allow work on a device; every purpose but `worker` names a project and its app. */
export const AutomationConsentRequest = z.strictObject({
  deviceId: boundedText(200),
  platform: MobilePlatform,
  purpose: ConsentPurpose,
  language: Language,
  projectId: boundedText(200).optional(),
  appId: boundedText(200).optional(),
});
export type AutomationConsentRequest = z.infer<typeof AutomationConsentRequest>;
