/*
 * Checks the request to apply a batch and the reply that maps the batch's references to project
 * ids. The reply's maps and its lists of created ids are validated one by one first, and then
 * against each other by `isConsistent`. Their sizes come from the shared chunk limits, so a reply
 * can't name more than one chunk may hold.
 */
import { z } from 'zod';
import { SafeRef, Sha256Hex, Version } from '../../primitives.ts';
import { rule } from '../../record-rule.ts';
import { DISCOVERY_LIMITS } from '../discovery-limits.ts';
import { distinctRefs, GraphVersion } from './asset-batch.ts';

const { chunkScreens, chunkTransitions, chunkTestCases, stepsPerCase } = DISCOVERY_LIMITS;

/** Puts a prepared batch into the project. */
export const AssetApplyRequest = z.strictObject({
  expectedRunVersion: Version,
  executionEpoch: Version,
  expectedGraphVersion: GraphVersion,
  payloadHash: Sha256Hex,
});
export type AssetApplyRequest = z.infer<typeof AssetApplyRequest>;

/** From references of the batch to ids in the project. */
const refMap = (key: z.ZodString, most: number) =>
  z.record(key, SafeRef).refine((map) => Object.keys(map).length <= most);

const StepKey = z.string().regex(/^[A-Za-z0-9][A-Za-z0-9_.:-]{0,203}$/);

const mappingFields = {
  designs: refMap(SafeRef, chunkScreens),
  connections: refMap(SafeRef, chunkTransitions),
  testCases: refMap(SafeRef, chunkTestCases),
  steps: refMap(StepKey, chunkTestCases * stepsPerCase),
  createdDesigns: distinctRefs(chunkScreens),
  createdConnections: distinctRefs(chunkTransitions),
  createdTestCases: distinctRefs(chunkTestCases),
  graphVersion: GraphVersion,
};

/**
 * The created ids may be fewer than the mapped ones, since a map can also point to ids that are
 * not listed as created; an empty list passes.
 */
const holdsAll = (map: Record<string, string>, created: string[]) => {
  const ids = new Set(Object.values(map));
  return created.every((id) => ids.has(id));
};

/** A step's key is its test case's key, a colon and the step's number. */
function namesStep(testCases: Record<string, string>, stepKey: string): boolean {
  // The greedy group splits at the last colon: `login:a:12` gives test case `login:a` and number
  // 12. A number with a leading zero or three digits doesn't match, and the fallback to an empty
  // array then leaves `testCase` undefined.
  const [, testCase, number] = /^(.+):([1-9]\d?)$/.exec(stepKey) ?? [];
  // `Object.hasOwn` keeps an inherited name such as `constructor` from passing as a test case.
  return testCase !== undefined && Object.hasOwn(testCases, testCase) && Number(number) <= stepsPerCase;
}

const isConsistent = (mapping: z.infer<z.ZodObject<typeof mappingFields>>) =>
  holdsAll(mapping.designs, mapping.createdDesigns) &&
  holdsAll(mapping.connections, mapping.createdConnections) &&
  holdsAll(mapping.testCases, mapping.createdTestCases) &&
  Object.keys(mapping.steps).every((key) => namesStep(mapping.testCases, key));

export const AssetApplyReply = z.strictObject({
  projectId: SafeRef,
  runId: SafeRef,
  batchRef: SafeRef,
  payloadHash: Sha256Hex,
  status: z.literal('APPLIED'),
  replayed: z.boolean(),
  mapping: z.strictObject(mappingFields).check(rule(isConsistent)),
});
export type AssetApplyReply = z.infer<typeof AssetApplyReply>;
