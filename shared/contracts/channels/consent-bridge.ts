import { z } from 'zod';
import type { AutomationConsentRequest } from '../devices/automation-consent.ts';
import type { Language } from '../primitives.ts';
import type { WebEnvironment } from '../web-runs/web-environment.ts';
import type { LocalApprovalRequest } from '../web-runs/web-local-approvals.ts';

/** What the consent window shows before it allows work on a device. */
export type DeviceConsentDetails = {
  request: AutomationConsentRequest & { appName?: string };
  deviceName: string;
};

/** What the consent window shows before it lets a web test run reach local addresses. */
export type WebLocalConsentDetails = {
  requests: LocalApprovalRequest[];
  environment: WebEnvironment;
  language: Language;
};

/** Allows only when both the box is checked and Allow was chosen. */
export const ConsentDecision = z.strictObject({
  /** The id of the consent window that the user has read. */
  id: z.string(),
  checked: z.boolean(),
  approved: z.boolean(),
});
export type ConsentDecision = z.infer<typeof ConsentDecision>;

/** The one object that a consent window's page sees. */
export type ConsentBridge<Details> = {
  read(): Promise<Details & { id: string }>;
  decide(decision: ConsentDecision): Promise<void>;
};
