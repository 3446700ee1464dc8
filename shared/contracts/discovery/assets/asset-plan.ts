/*
 * Defines how a run's observed screens and transitions are shared out into chunks, and the receipt
 * that returns such a plan. Parsing checks the fields by themselves, and `findPlanFaults` then
 * looks across chunks and skipped items for contradictions that no single field shows. The run
 * fence goes into the command, the plan and `AssetPlanRef`, so later messages can name a plan
 * together with the run state they assume.
 */
import { z } from 'zod';
import { Language, SafeRef, Sha256Hex, Version } from '../../primitives.ts';
import { faultRule, isDistinct, rule } from '../../record-rule.ts';
import { DISCOVERY_LIMITS } from '../discovery-limits.ts';
import { currentRunFields, RunFence } from '../run-fence.ts';
import { distinctRefs, GraphVersion } from './asset-batch.ts';

/** Whether the AI writes test cases, or the screens alone become designs. */
export const AssetPlanMode = z.enum(['MODEL', 'SCREENS_ONLY']);
export type AssetPlanMode = z.infer<typeof AssetPlanMode>;

/** Asks the service to share out what was observed into chunks. */
export const AssetPlanCommand = z.strictObject({
  commandRef: SafeRef,
  ...RunFence.shape,
  mode: AssetPlanMode,
  locale: Language,
});
export type AssetPlanCommand = z.infer<typeof AssetPlanCommand>;

/**
 * `screenRefs` needs at least one entry, whereas `transitionRefs` may be empty, so a lone screen
 * can form a chunk.
 */
const AssetChunk = z.strictObject({
  batchRef: z.string().regex(/^planned_[0-9a-f]{64}$/),
  requestRef: z.string().regex(/^planned_assets_[0-9a-f]{64}$/),
  evidenceEpoch: Version,
  screenRefs: distinctRefs(DISCOVERY_LIMITS.chunkScreens).min(1),
  transitionRefs: distinctRefs(DISCOVERY_LIMITS.chunkTransitions),
  imageBytes: z.int().min(1).max(DISCOVERY_LIMITS.requestImageBytes),
});
export type AssetChunk = z.infer<typeof AssetChunk>;

const planFields = {
  schemaVersion: z.literal('1'),
  projectId: SafeRef,
  runId: SafeRef,
  ...RunFence.shape,
  expectedGraphVersion: GraphVersion,
  mode: AssetPlanMode,
  locale: Language,
  chunks: z.array(AssetChunk).max(DISCOVERY_LIMITS.assetChunks),
  skipped: z
    .array(
      z.strictObject({
        transitionRef: SafeRef,
        reason: z.enum(['UNCONFIRMED', 'MISSING_EVIDENCE', 'DISCONTINUOUS', 'SCREEN_UNAVAILABLE']),
      }),
    )
    .max(DISCOVERY_LIMITS.actions),
  unavailableScreens: distinctRefs(DISCOVERY_LIMITS.screens),
  invalidEvidenceRefs: distinctRefs(DISCOVERY_LIMITS.actions),
};

/** Every fault of a plan whose fields are valid by themselves. */
function findPlanFaults(plan: z.infer<z.ZodObject<typeof planFields>>): string[] {
  const { chunks, skipped, unavailableScreens, invalidEvidenceRefs, executionEpoch } = plan;
  const skippedRefs = skipped.map(({ transitionRef }) => transitionRef);
  // Skipped transitions join the assigned ones, so one that is both assigned and skipped counts as
  // a duplicate.
  const transitions = [...chunks.flatMap(({ transitionRefs }) => transitionRefs), ...skippedRefs];
  // As sets, these count a screen once even when several chunks use it; sharing a screen between
  // chunks is no fault.
  const assigned = new Set(chunks.flatMap(({ screenRefs }) => screenRefs));
  const screens = new Set([...assigned, ...unavailableScreens]);

  // Each of the three lists that holds a repeat adds one message, so the same text can appear up
  // to three times.
  const faults = [
    chunks.map(({ batchRef }) => batchRef),
    chunks.map(({ requestRef }) => requestRef),
    transitions,
  ]
    .filter((refs) => !isDistinct(refs))
    .map(() => 'Duplicate plan assignment');
  // Each chunk keeps its own limits, but many chunks together could still exceed those of the run.
  // Evidence may come from the plan's epoch or an earlier one, not from a later one.
  if (
    transitions.length > DISCOVERY_LIMITS.actions ||
    screens.size > DISCOVERY_LIMITS.screens ||
    chunks.some(({ evidenceEpoch }) => evidenceEpoch > executionEpoch)
  ) {
    faults.push('Plan exceeds Run evidence limits');
  }
  // A reference listed as invalid needs a skipped entry, whatever reason that entry gives.
  if (!invalidEvidenceRefs.every((ref) => skippedRefs.includes(ref))) {
    faults.push('Invalid evidence must be skipped');
  }
  if (unavailableScreens.some((ref) => assigned.has(ref))) faults.push('Unavailable screen assigned');
  return faults;
}

/** How the screens and transitions of a run become assets, chunk by chunk. */
export const AssetPlan = z
  .strictObject(planFields)
  .check(faultRule((plan) => findPlanFaults(plan).map((message) => ({ message }))));
export type AssetPlan = z.infer<typeof AssetPlan>;

const { replayed, ...currentFence } = currentRunFields;

/**
 * The run may have advanced since the plan was made: a plan that expects version 5 is accepted at
 * version 5 or 6, not at 4.
 */
export const AssetPlanReceipt = z
  .strictObject({
    planId: SafeRef,
    planHash: Sha256Hex,
    commandRef: SafeRef,
    replayed,
    plan: AssetPlan,
    ...currentFence,
  })
  .check(
    rule(
      ({ plan, currentRunVersion, currentExecutionEpoch }) =>
        currentRunVersion >= plan.expectedRunVersion && currentExecutionEpoch >= plan.executionEpoch,
    ),
  );
export type AssetPlanReceipt = z.infer<typeof AssetPlanReceipt>;

/** Names a plan, under the state of the run that the caller knows. */
export const AssetPlanRef = z.strictObject({ planHash: Sha256Hex, ...RunFence.shape });
export type AssetPlanRef = z.infer<typeof AssetPlanRef>;
