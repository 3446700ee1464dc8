import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { HttpOrigin } from '../http-origin.ts';
import { WebCredentialRequestScope } from './web-credentials.ts';

/** The most local addresses that one origin may have. */
export const MAX_LOCAL_ADDRESSES = 20;

const Addresses = z
  .array(z.union([z.ipv4(), z.ipv6()]))
  .min(1)
  .max(MAX_LOCAL_ADDRESSES);

/** Local addresses that web test runs may reach under an origin. */
export const WebLocalApproval = z.strictObject({
  origin: HttpOrigin,
  addresses: Addresses,
  approvedAt: DateTime,
});
export type WebLocalApproval = z.infer<typeof WebLocalApproval>;

export const WebLocalApprovalRevocation = z.strictObject({
  scope: WebCredentialRequestScope,
  origin: HttpOrigin,
});
export type WebLocalApprovalRevocation = z.infer<typeof WebLocalApprovalRevocation>;

export const WebLocalApprovalErrorKey = z.enum([
  'webLocalApproval.invalid',
  'webLocalApproval.failed',
  'webLocalApproval.accessDenied',
  'webLocalApproval.sessionChanged',
  'webLocalApproval.storageUnavailable',
  'webLocalApproval.busy',
]);
export type WebLocalApprovalErrorKey = z.infer<typeof WebLocalApprovalErrorKey>;

export const WebLocalApprovalReply = z.discriminatedUnion('ok', [
  z.strictObject({ ok: z.literal(true), entries: z.array(WebLocalApproval).max(20) }),
  z.strictObject({ ok: z.literal(false), messageKey: WebLocalApprovalErrorKey }),
]);
export type WebLocalApprovalReply = z.infer<typeof WebLocalApprovalReply>;

/** Asks the user to allow local addresses that a run is about to reach. */
export type LocalApprovalRequest = {
  origin: string;
  addresses: string[];
  reason: 'FIRST_USE' | 'NEW_ADDRESS' | 'ENVIRONMENT_CHANGED';
};
