import { z } from 'zod';
import { SUPPORTED_LANGUAGES } from './languages.ts';

/** Text forms that many records share. Each pattern matches the whole text. */

/** Names a project, run, event or upload. */
export const ScopeId = z.string().regex(/^[A-Za-z0-9_-]{1,200}$/);

export const RunAttemptId = z.string().regex(/^[A-Za-z0-9][A-Za-z0-9_-]{0,199}$/);

/** Names an element, request, observation or action of a discovery run. */
export const DiscoveryRef = z.string().regex(/^[A-Za-z0-9_.:-]{1,200}$/);

export const SafeRef = z.string().regex(/^[A-Za-z0-9][A-Za-z0-9_.:-]{0,199}$/);

/** Looser than the schema library's own check: either case, also for the all-f form. */
export const Uuid = z
  .string()
  .regex(
    /^(?:[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}|0{8}-0{4}-0{4}-0{4}-0{12}|f{8}-f{4}-f{4}-f{4}-f{12})$/i,
  );
export const LowerCaseUuid = Uuid.regex(/^[0-9a-f-]{36}$/);
/** Takes either case and goes on in lower case. */
export const LoweredUuid = Uuid.toLowerCase();

export const Sha256Hex = z.string().regex(/^[0-9a-f]{64}$/);
export const Sha256Base64 = z.string().regex(/^[A-Za-z0-9+/]{43}=$/);
export const LeaseToken = Sha256Hex;

export const ErrorCodeText = z.string().regex(/^[A-Z][A-Z0-9_]{0,79}$/);

/** Text of 1 to `longest` UTF-16 code units. */
export const boundedText = (longest: number) => z.string().min(1).max(longest);

/** Matches a text without control characters. */
export const printableText = /^[ -~\u0080-\uffff]*$/;

export const isTrimmed = (text: string) => text === text.trim();

const largestInt32 = 2_147_483_647;
/** A run version, execution epoch or interaction version. */
export const Version = z.int().min(1).max(largestInt32);
export const SequenceNumber = z.int().min(0).max(largestInt32);

export const Language = z.enum(SUPPORTED_LANGUAGES);
export type Language = z.infer<typeof Language>;

export const MobilePlatform = z.enum(['android', 'ios']);
export type MobilePlatform = z.infer<typeof MobilePlatform>;
