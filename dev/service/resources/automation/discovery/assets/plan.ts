/*
 * Turns what a run has seen into its one stored plan. Screens are packed into parts in the order
 * of their discovery, each way between them is given to one part, and steps with an unknown target
 * are listed as skipped. The finished plan is hashed, and that hash is what later calls must name;
 * a PENDING chunk record is then added for each part, to be drafted and settled separately.
 */
import {
  type AssetChunk,
  type AssetPlan,
  AssetPlanCommand,
  AssetPlanReceipt,
} from '../../../../../../shared/contracts/discovery/assets/asset-plan.ts';
import { DISCOVERY_LIMITS } from '../../../../../../shared/contracts/discovery/discovery-limits.ts';
import { contentHash } from '../../../../core/content-hash.ts';
import type { Route } from '../../../../core/routes.ts';
import type { DiscoveryRun } from '../../../../records/discovery.ts';
import type { Records } from '../../../../records/records.ts';
import type { Memory, Step } from '../explorer/memory.ts';
import { refuseDiscovery } from '../refuse-discovery.ts';
import { agentStep, onlyOnce } from '../run-routes.ts';
import { currentFields, mustBe, mustStandAt } from '../run-state.ts';
import { memoryOf, portraitOf } from './draft.ts';

const { chunkScreens, chunkTransitions, requestImageBytes, screens: mostScreens } = DISCOVERY_LIMITS;

/** Shares out what was seen into parts that one request to the model can hold. */
export const assetPlanRoute: Route = agentStep('asset-plan', AssetPlanCommand, AssetPlanReceipt, (call) => {
  const { run, body, db } = call;
  // What remains of the command becomes part of the plan and so of its hash; the commandRef is
  // kept beside it.
  const { commandRef, ...wanted } = body;
  return onlyOnce(call, run, `plan ${commandRef}`, body, () => {
    mustStandAt(run, body);
    mustBe(run, 'FINALIZING');
    // One plan per run: a command with a new commandRef cannot replace it, since chunks may
    // already be drafted under its hash.
    if (db.explorationPlans.where({ runId: run.id }).count() > 0) refuseDiscovery('VERSION_CONFLICT');
    const plan: AssetPlan = {
      schemaVersion: '1',
      projectId: run.projectId,
      runId: run.id,
      ...wanted,
      expectedGraphVersion: db.versions.of({ id: run.projectId }, 'graph'),
      ...shareOut(db, run),
      unavailableScreens: [],
      invalidEvidenceRefs: [],
    };
    // Taken when the plan is complete. A later change to the plan would no longer match the hash
    // copied to its chunks.
    const planHash = contentHash(plan);
    const { id: planId } = db.explorationPlans.add({ runId: run.id, commandRef, planHash, plan });
    for (const { batchRef } of plan.chunks) {
      const open = { status: 'PENDING', errorCode: null, draft: null, mapping: null } as const;
      db.explorationChunks.add({ runId: run.id, planHash, batchRef, ...open });
    }
    return { planId, planHash, commandRef, plan, ...currentFields(run) };
  });
});

/** Screens in the order in which they were found, and with each part the ways that it completes. */
function shareOut(db: Records, run: DiscoveryRun): Pick<AssetPlan, 'chunks' | 'skipped'> {
  // memoryOf refuses a run that has no screens, so such a run gets an empty plan here instead of
  // an error.
  if (db.observedScreens.where({ runId: run.id }).count() === 0) return { chunks: [], skipped: [] };
  const memory = memoryOf(db, run);
  const { steps } = memory;
  const parts = splitScreens(db, memory);
  // Gives -1 for a place that is in no part, such as one beyond the limit on screens.
  const partOf = (place: string | null) =>
    parts.findIndex(({ screenRefs }) => screenRefs.includes(place ?? ''));
  // Keeps a step only if it is the first tap between its two screens. Repeated taps, waits,
  // scrolls, steps back and taps that stay on a screen drop out.
  const ways = steps.filter((step) => step === firstWay(steps, step));
  const chunks = parts.map((part, index): AssetChunk => {
    // Made from run and position, so the refs differ between the parts of a run and are the same
    // whenever they are worked out again.
    const name = contentHash([run.id, index]);
    // A way belongs to the later of its two parts, when both ends have been handed over: from part
    // 0 to part 2 gives max(0, 2) = 2, so only part 2 lists it.
    const completed = ways.filter(({ from, to }) => Math.max(partOf(from), partOf(to)) === index);
    return {
      batchRef: `planned_${name}`,
      requestRef: `planned_assets_${name}`,
      evidenceEpoch: run.executionEpoch,
      ...part,
      transitionRefs: completed.map(({ transitionRef }) => transitionRef).slice(0, chunkTransitions),
    };
  });
  // firstWay never picks a step without a target, so a skipped transition is in no chunk as well.
  const unknown = steps.filter(({ to }) => to === null);
  const skipped = unknown.map(({ transitionRef }) => ({ transitionRef, reason: 'UNCONFIRMED' as const }));
  return { chunks, skipped };
}

/** One request holds so many screens, and so many bytes of pictures. */
function splitScreens(db: Records, memory: Memory) {
  const parts: Pick<AssetChunk, 'screenRefs' | 'imageBytes'>[] = [];
  for (const place of [...memory.places.keys()].slice(0, mostScreens)) {
    const picture = db.files.find(portraitOf(memory, place).image.uploadId);
    // Without the stored file its size is unknown and the part cannot be measured, so planning
    // stops.
    const size = picture?.size ?? refuseDiscovery('STORAGE_FAILED');
    const part = parts.at(-1);
    // Only the last part is tried. A small screen is not moved into an earlier gap, which keeps
    // the order in which screens were found.
    if (part && part.screenRefs.length < chunkScreens && part.imageBytes + size <= requestImageBytes) {
      part.screenRefs.push(place);
      part.imageBytes += size;
    } else parts.push({ screenRefs: [place], imageBytes: size });
  }
  return parts;
}

const firstWay = (steps: Step[], way: Step) =>
  steps.find(
    ({ type, from, to }) =>
      type === 'TAP' && to !== null && from !== to && from === way.from && to === way.to,
  );
