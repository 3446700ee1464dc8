import { z } from 'zod';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';

/** Maps each code of the service to the key of its text, which is the code after a prefix. */
function keysAfter<const Prefix extends string, const Code extends string>(
  prefix: `${Prefix}${Code}` extends MessageKey ? Prefix : never,
  codes: readonly Code[],
) {
  return Object.fromEntries(codes.map((code) => [code, `${prefix}${code}`])) as {
    readonly [Each in Code]: `${Prefix}${Each}`;
  };
}

/** One of the codes that have a text. */
export const codeSchema = <Code extends string>(keys: Readonly<Record<Code, MessageKey>>) =>
  z.enum(Object.keys(keys) as Code[]);

export const GENERATION_STATUS_KEYS = keysAfter('scenarioGeneration.status.', [
  'QUEUED',
  'GENERATING',
  'NEEDS_INPUT',
  'REVIEW_REQUIRED',
  'ACCEPTED',
  'SUPERSEDED',
  'FAILED',
]);

/** Why a step of the test case could not be written. */
export const GENERATION_REASON_KEYS = keysAfter('scenarioGeneration.reason.', [
  'TARGET_MISSING',
  'TARGET_AMBIGUOUS',
  'EXPECTED_RESULT_MISSING',
  'EXPECTED_RESULT_UNCLEAR',
  'PRECONDITION_UNRESOLVED',
  'UNSUPPORTED_ACTION',
  'SENSITIVE_INPUT',
]);

export const GENERATION_WARNING_KEYS = keysAfter('scenarioGeneration.warning.', [
  'CHECK_EXPECTATIONS',
  'PREPARED_STATE_REQUIRED',
  'SELECTOR_REVALIDATION_REQUIRED',
  'ASSERTION_TEXT_INFERRED',
]);

export const SCENARIO_REFRESH_STATUS_KEYS = keysAfter('scenarioRefresh.', [
  'QUEUED',
  'PROCESSING',
  'REVIEW_REQUIRED',
  'NEEDS_INPUT',
  'FAILED',
  'SUPERSEDED',
]);

export const SCENARIO_REFRESH_PHASE_KEYS = keysAfter('scenarioRefresh.', ['REUSE', 'PROBE', 'GENERATE']);
