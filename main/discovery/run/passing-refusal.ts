import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';

const busy: readonly DiscoveryErrorCode[] = [
  'INTERNAL_ERROR',
  'AI_TIMEOUT',
  'AI_RATE_LIMITED',
  'AI_UNAVAILABLE',
];
const malformed: readonly DiscoveryErrorCode[] = ['AI_SCHEMA_INVALID', 'AI_OUTPUT_TRUNCATED'];
const final: readonly DiscoveryErrorCode[] = [
  'ULVO_NOT_CONFIGURED',
  'ULVO_AUTH_INVALID',
  'MODEL_UNSUPPORTED',
  'MODEL_UNAVAILABLE',
  'AI_REFUSED',
  'QUOTA_EXCEEDED',
];

const hasCode = (error: unknown, codes: readonly DiscoveryErrorCode[]) =>
  error instanceof DiscoveryContractError && codes.includes(error.code);

/** Whether the service has failed at what it was asked, and refuses it for no reason. */
export const isServiceFault = (error: unknown): boolean => hasCode(error, ['INTERNAL_ERROR']);

/** Whether what a request was based on has changed. */
export const isConflict = (error: unknown): boolean => hasCode(error, ['VERSION_CONFLICT']);

/** Whether too much was asked of the model in the last minute. */
export const isLimitRefusal = (error: unknown): boolean => hasCode(error, ['AI_RATE_LIMITED']);

/** Whether the service doesn't take the model for proven, as when the proof has run out on the way. */
export const isUnproven = (error: unknown): boolean => hasCode(error, ['MODEL_UNAVAILABLE']);

/** Whether the model won't do it, however often it is asked: it is gone, wants none of it or has done all it may. */
export const isFinalRefusal = (error: unknown): boolean => hasCode(error, final);

/** Whether the service or its model is busy or away for a moment: the same request may succeed later. */
export const isBusyRefusal = (error: unknown): boolean => hasCode(error, busy);

/** Whether a model that is asked anew may well answer: it was busy, or one of its answers could not be read. */
export const isPassingRefusal = (error: unknown): boolean =>
  isBusyRefusal(error) || hasCode(error, malformed);
