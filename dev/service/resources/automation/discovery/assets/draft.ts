import type { AssetBatch } from '../../../../../../shared/contracts/discovery/assets/asset-batch.ts';
import type {
  AssetChunk,
  AssetPlan,
} from '../../../../../../shared/contracts/discovery/assets/asset-plan.ts';
import { DISCOVERY_LIMITS } from '../../../../../../shared/contracts/discovery/discovery-limits.ts';
import { contentHash } from '../../../../core/content-hash.ts';
import type {
  AssetDraft,
  DiscoveryRun,
  ExplorationChunk,
  ObservedScreen,
} from '../../../../records/discovery.ts';
import type { Records } from '../../../../records/records.ts';
import { type Memory, recall, type Step } from '../explorer/memory.ts';
import { labelsOf, titleOf } from '../explorer/screen-names.ts';
import { words } from '../explorer/words.ts';
import { refuseDiscovery } from '../refuse-discovery.ts';

/** All that a run has learned, for what is written about it afterwards. */
export function memoryOf(db: Records, run: DiscoveryRun): Memory {
  const last = db.observedScreens.where({ runId: run.id }).all().at(-1);
  return recall(db, run, last ?? refuseDiscovery('VERSION_CONFLICT'));
}

/** The sight that shows a place best: as it was found or, where that took a while, once it had loaded. */
export function portraitOf({ places, steps }: Memory, place: string): ObservedScreen {
  const { first } = places.get(place) ?? refuseDiscovery('VERSION_CONFLICT');
  const loaded = steps.find(({ type, to }) => type === 'WAIT' && to === place);
  return loaded?.after ?? first;
}

/** Designs of a chunk's screens and how they hang together; written by the model also what to test there. */
export function draftChunk(
  db: Records,
  run: DiscoveryRun,
  { locale }: AssetPlan,
  { screenRefs, transitionRefs }: AssetChunk,
  isWritten: boolean,
): AssetDraft {
  const memory = memoryOf(db, run);
  const say = words[locale];
  const designs = screenRefs.map((ref) => {
    const seen = portraitOf(memory, ref);
    const description = say.offers(labelsOf(seen));
    const title = titleOf(memory, ref, locale);
    return { ref, title, description, fileId: seen.image.uploadId, depth: wayTo(memory, ref).length };
  });
  const connections = transitionRefs.flatMap((ref) => {
    const step = memory.steps.find((step) => step.transitionRef === ref);
    return step?.to ? [{ ref, source: step.from, target: step.to }] : [];
  });
  const testCases = designs.flatMap(({ ref, title }) => {
    const way = wayTo(memory, ref).slice(0, DISCOVERY_LIMITS.stepsPerCase);
    const [start] = way;
    if (!isWritten || !start) return [];
    const steps = way.map(({ label, to }) => ({
      title: say.tapStep(label ?? ''),
      expected: say.isShown(titleOf(memory, to ?? ref, locale)),
      design: to ?? ref,
    }));
    const description = say.foundBy(run.packageSnapshot);
    const preconditions = say.startsAt(titleOf(memory, start.from, locale));
    return [{ ref: `case_${ref}`, title: say.reach(title), description, preconditions, steps }];
  });
  return { isWritten, designs, connections, testCases };
}

/** The taps that first led to a place, from where the run began or went on after its user had the phone. */
function wayTo({ steps, places, starts }: Memory, place: string): Step[] {
  const [root] = places.keys();
  const way: Step[] = [];
  for (let target = place; target !== root; ) {
    const arrival = steps.find(
      ({ type, from, to }) =>
        type === 'TAP' && to === target && from !== to && !way.some((step) => step.to === from),
    );
    if (!arrival) return starts.has(target) ? way : [];
    way.unshift(arrival);
    target = arrival.from;
  }
  return way;
}

/** What the desktop learns of a draft. It may be applied to the designs as they are at this moment. */
export function batchOf(
  db: Records,
  run: DiscoveryRun,
  { batchRef, draft, mapping }: ExplorationChunk,
): AssetBatch {
  const { designs, connections, testCases } = draft ?? refuseDiscovery('VERSION_CONFLICT');
  return {
    batchRef,
    payloadHash: contentHash(draft),
    status: mapping ? 'APPLIED' : 'PREPARED',
    expectedGraphVersion: db.versions.of({ id: run.projectId }, 'graph'),
    counts: {
      designs: designs.length,
      connections: connections.length,
      testCases: testCases.length,
      steps: testCases.reduce((sum, { steps }) => sum + steps.length, 0),
    },
  };
}
