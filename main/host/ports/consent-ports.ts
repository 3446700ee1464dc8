import type {
  AutomationConsentRequest,
  ConsentPurpose,
} from '../../../shared/contracts/automation-consent.ts';
import type { InspectorCaptureRequest, InspectorOpenRequest } from '../../../shared/contracts/inspector.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

type ConsentBinding = {
  deviceId: string;
  platform: MobilePlatform;
  purpose: ConsentPurpose;
  projectId?: string;
  appId?: string;
};

/** What a consumed ticket allows, and for whom. */
export type ConsentGrant = Readonly<ConsentBinding & { serverUrl: string; userId: string }>;

/** Issues one-time tickets for what the user has confirmed. */
export type AutomationConsentService = {
  request(request: AutomationConsentRequest): Promise<string>;
  consume(ticket: string, binding: ConsentBinding): Promise<ConsentGrant>;
  /** Ends every ticket, and every request that waits for the user. */
  clear(): void;
};

/** Uses up the ticket of an inspector request and answers the request without it. */
export type ConsumeInspectorConsent = (request: InspectorOpenRequest) => Promise<InspectorCaptureRequest>;

export type ConsentWindowOptions = {
  page: 'consent' | 'web-local-consent';
  channel: string;
  argument: string;
  details: Record<string, unknown>;
  signal?: AbortSignal;
  /** Must still hold when the user decides. */
  active: () => boolean;
};

/** Opens a window over the main window and answers the user's decision; without a window nobody approves. */
export type OpenConsentWindow = (options: ConsentWindowOptions) => Promise<boolean>;
