/*
 * Checks a claimed snapshot before it is used: its shape, then the hash of the whole and of its
 * parts, then whether the script fits the test case and the environment. The first check that
 * fails throws, and the parsed snapshot is returned only when all have passed.
 */
import { isDeepStrictEqual } from 'node:util';
import type { WebEnvironment } from '../../../shared/contracts/web-runs/web-environment.ts';
import {
  WebRunSnapshot,
  type WebSourceSnapshot,
} from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import { WebScriptDefinition } from '../../../shared/contracts/web-runs/web-script.ts';
import { contentHash } from './content-hash.ts';
import { WebContractError } from './web-contract-error.ts';

/** Proves that what was claimed is what the service stored, and that its parts belong together. */
export function verifyRunSnapshot(snapshot: unknown, inputHash: string): WebRunSnapshot {
  const checked = WebRunSnapshot.parse(snapshot);
  const { source, sourceHash, environment, environmentHash, script } = checked;
  // The hashes are taken of the parsed value, the same one that is returned, so what was proven is
  // what the caller uses.
  assertHash(checked, inputHash);
  assertHash(source, sourceHash);
  assertHash(environment, environmentHash);
  assertHash(script.definition, script.definitionHash);
  checkStepMapping(script.definition, source, environment);
  return checked;
}

function assertHash(content: unknown, hash: string): void {
  if (contentHash(content) !== hash) throw new WebContractError('EVIDENCE_HASH_MISMATCH');
}

/** Every step of the test case is carried out, nothing else is, and all within the environment. */
export function checkStepMapping(
  definition: unknown,
  { testCase }: WebSourceSnapshot,
  environment: WebEnvironment,
): WebScriptDefinition {
  const checked = WebScriptDefinition.parse(definition);
  // Sets ignore order and repetition: several actions may share one step, but a step without an
  // action or an action for an unknown step makes them differ.
  const sourceIds = new Set(testCase.steps.map(({ id }) => id));
  const carriedOut = new Set(checked.steps.map(({ tcStepId }) => tcStepId));
  if (!isDeepStrictEqual(sourceIds, carriedOut)) throw new WebContractError('STEP_MAPPING_INVALID');
  for (const step of checked.steps) {
    if (step.action === 'navigate') assertWithin(step.url, environment);
    if (step.action === 'assertUrl') assertWithin(step.expected, environment);
  }
  return checked;
}

function assertWithin(address: string, { baseUrl, allowedOrigins }: WebEnvironment): void {
  // Resolves a relative address such as `/basket` against the base URL, and gives null instead of
  // throwing when it can't be parsed.
  const url = URL.parse(address, baseUrl);
  if (!url) throw new WebContractError('DESTINATION_INVALID');
  const isPlainHttp = /^https?:$/.test(url.protocol) && !url.username && !url.password;
  if (!isPlainHttp || !allowedOrigins.includes(url.origin)) {
    throw new WebContractError('DESTINATION_OUTSIDE_ENVIRONMENT');
  }
}
