import type { ConsentPurpose } from '../../../shared/contracts/devices/automation-consent.ts';
import type {
  InspectorCaptureRequest,
  InspectorOpenRequest,
} from '../../../shared/contracts/devices/inspector.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { LocalIdentity } from '../session/server-origin.ts';

/** What a consumed ticket allows, and for whom. */
export type ConsentGrant = Readonly<
  LocalIdentity & {
    deviceId: string;
    platform: MobilePlatform;
    purpose: ConsentPurpose;
    projectId?: string;
    appId?: string;
  }
>;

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
