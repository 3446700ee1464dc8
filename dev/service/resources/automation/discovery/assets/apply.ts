/*
 * Turns the drafted assets of one batch of a discovery run into designs, connections, test cases
 * and steps of the project. The route compares the payload hash, answers a repeated request from
 * the stored mapping, and only then checks the graph version and writes. Designs go first, because
 * connections and steps name them by draft references that must be resolved to stored ids.
 * Matching records are reused, and the created lists hold only what was added.
 */
import {
  AssetApplyReply,
  AssetApplyRequest,
} from '../../../../../../shared/contracts/discovery/assets/asset-apply.ts';
import { DISCOVERY_LIMITS } from '../../../../../../shared/contracts/discovery/discovery-limits.ts';
import type { Language } from '../../../../../../shared/contracts/primitives.ts';
import { escapeMarkup } from '../../../../../common/markup.ts';
import type { Route } from '../../../../core/routes.ts';
import type { Design } from '../../../../records/designs.ts';
import type { AssetDraft, DiscoveryRun } from '../../../../records/discovery.ts';
import type { Project } from '../../../../records/projects.ts';
import type { Records } from '../../../../records/records.ts';
import { placeDesign } from '../../../designs/designs.ts';
import { fileReference } from '../../../stored-files.ts';
import { addSection } from '../../../test-cases/sections.ts';
import { type StepInput, setSteps } from '../../../test-cases/test-case-steps.ts';
import { addTestCase } from '../../../test-cases/test-cases.ts';
import { words } from '../explorer/words.ts';
import { refuseDiscovery } from '../refuse-discovery.ts';
import { agentStep } from '../run-routes.ts';
import { chunkOf, chunksOf, mustFinalize, planOf } from './chunks.ts';
import { batchOf } from './draft.ts';

type Mapping = AssetApplyReply['mapping'];
type Ids = Record<string, string>;

/** Puts what was drafted into the project, where everybody finds it among the other designs and test cases. */
export const assetApplyRoute: Route = agentStep(
  'asset-batches/:batchRef/apply',
  AssetApplyRequest,
  AssetApplyReply,
  ({ run, body, params, db }) => {
    mustFinalize(run, body);
    const { expectedGraphVersion, payloadHash } = body;
    const chunk = chunkOf(db, run, params.batchRef);
    const reply = {
      projectId: run.projectId,
      runId: run.id,
      batchRef: chunk.batchRef,
      payloadHash,
      status: 'APPLIED',
    } as const;
    // Checked before the replay, so that a request about other content is refused even if the
    // batch has been applied.
    if (batchOf(db, run, chunk).payloadHash !== payloadHash) refuseDiscovery('VERSION_CONFLICT');
    // A stored mapping means that the batch was applied. This has to come before the version
    // check: applying may itself move the graph version, and a repeat still carrying the old one
    // would be refused instead of answered.
    if (chunk.mapping) return { ...reply, replayed: true, mapping: chunk.mapping };

    const project = db.projects.find(run.projectId) ?? refuseDiscovery('RUN_NOT_FOUND');
    if (db.versions.of(project, 'graph') !== expectedGraphVersion) refuseDiscovery('VERSION_CONFLICT');
    const { locale } = planOf(db, run, chunk).plan;
    const mapping = apply(db, project, run, chunk.draft ?? refuseDiscovery('VERSION_CONFLICT'), locale);
    // Storing the mapping is what turns the next identical request into a replay, and what lets
    // later batches find these designs.
    db.explorationChunks.change(chunk, { mapping });
    return { ...reply, replayed: false, mapping };
  },
);

function apply(
  db: Records,
  project: Project,
  run: DiscoveryRun,
  draft: AssetDraft,
  locale: Language,
): Mapping {
  const designs = addDesigns(db, project, run, draft);
  const earlier = chunksOf(db, run).map(({ mapping }) => mapping?.designs);
  // Connections and steps may name designs of earlier batches. Chunks not yet applied have no
  // mapping, and Object.assign skips undefined. This batch's ids come last and win where a
  // reference occurs twice.
  const allDesigns: Ids = Object.assign({}, ...earlier, designs.ids);
  const connections = addConnections(db, project, draft, allDesigns);
  const testCases = addTestCases(db, project, run, draft, locale, allDesigns);
  return {
    designs: designs.ids,
    connections: connections.ids,
    testCases: testCases.ids,
    steps: testCases.steps,
    createdDesigns: designs.created,
    createdConnections: connections.created,
    createdTestCases: testCases.created,
    graphVersion: db.versions.of(project, 'graph'),
  };
}

const columnWidth = 400;
const rowHeight = 600;

/**
 * New designs lie below all others, from left to right in the order of the way through the app. A screen of which an
 * earlier run brought the very same picture gets no second design.
 */
function addDesigns(db: Records, project: Project, run: DiscoveryRun, draft: AssetDraft) {
  const ids: Ids = {};
  const created: string[] = [];
  const places = db.designPlaces.where({ projectId: project.id });
  // Two row heights below the lowest place leave one row free: with the lowest at 1200, new
  // designs start at 2400. An empty project starts at 0.
  const top = places.count() > 0 ? places.highest('canvasY') + 2 * rowHeight : 0;
  // Counts the designs placed in each column so far, with the depth as index.
  const filled: number[] = [];
  for (const { ref, title, description, fileId, depth } of draft.designs) {
    const file = db.files.find(fileId) ?? refuseDiscovery('STORAGE_FAILED');
    // The picture is compared by checksum, since the same one may be stored under another key. The
    // title has to match too, so one picture under two titles makes two designs.
    const same = db.files.where({ projectId: project.id, checksumSha256: file.checksumSha256 });
    const known = db.designs.where({ projectId: project.id, imageKey: same.values('key'), title }).first();
    const design: Design =
      known ??
      db.designs.add({
        projectId: project.id,
        title,
        description,
        imageKey: file.key,
        imageUrl: fileReference(file.key),
        createdById: run.userId,
        updatedById: null,
      });
    ids[ref] = design.id;
    // A reused design keeps its place on the canvas and takes up no row in the new block.
    if (known) continue;
    // The third new design at depth 2 finds 2 rows filled and goes to x = 800, y = top + 1200.
    const row = filled[depth] ?? 0;
    filled[depth] = row + 1;
    placeDesign(db, design, { canvasX: depth * columnWidth, canvasY: top + row * rowHeight });
    created.push(design.id);
  }
  return { ids, created };
}

/** Lines run from side to side, and along a column where nothing leads further. */
function handlesBetween(from: number, to: number) {
  if (from === to) return { sourceHandle: 'b-s', targetHandle: 't-t' } as const;
  return from < to
    ? ({ sourceHandle: 'r-s', targetHandle: 'l-t' } as const)
    : ({ sourceHandle: 'l-s', targetHandle: 'r-t' } as const);
}

function addConnections(db: Records, project: Project, draft: AssetDraft, designs: Ids) {
  const ids: Ids = {};
  const created: string[] = [];
  // A design that is not in this draft, such as one from an earlier batch, counts as depth 0. The
  // depth decides only which handles a new line uses.
  const depthOf = (ref: string) => draft.designs.find((design) => design.ref === ref)?.depth ?? 0;
  for (const { ref, source, target } of draft.connections) {
    const [sourceDesignId, targetDesignId] = [designs[source], designs[target]];
    // Skips a connection with an unresolved end. Two references can also have come to the same
    // stored design, and the line between them would lead back to itself.
    if (!sourceDesignId || !targetDesignId || sourceDesignId === targetDesignId) continue;
    const ends = { projectId: project.id, sourceDesignId, targetDesignId };
    // The direction counts: a line from B to A does not stand in for one from A to B. A known line
    // keeps its look and handles.
    const known = db.designConnections.where(ends).first();
    const look = { color: '#7950F2', lineType: 'SMOOTHSTEP', origin: 'AI' } as const;
    const handles = handlesBetween(depthOf(source), depthOf(target));
    const { id } = known ?? db.designConnections.add({ ...ends, ...look, ...handles });
    ids[ref] = id;
    if (!known) created.push(id);
  }
  return { ids, created };
}

function addTestCases(
  db: Records,
  project: Project,
  run: DiscoveryRun,
  draft: AssetDraft,
  locale: Language,
  designs: Ids,
) {
  const ids: Ids = {};
  const steps: Ids = {};
  // Returning before the section is looked up keeps a draft without test cases from leaving an
  // empty section behind.
  if (draft.testCases.length === 0) return { ids, steps, created: [] };
  const title = words[locale].section(run.packageSnapshot);
  const place = { title, parentSectionId: null };
  // A top-level section with the same title is reused, so batches that arrive at the same title
  // fill one section together.
  const section =
    db.testCaseSections.where({ projectId: project.id, ...place }).first() ??
    addSection(db, project, { ...place, description: null });
  const created: string[] = [];
  for (const { ref, title, steps: written, ...said } of draft.testCases) {
    // Within the section the title identifies a test case. A known one keeps its steps as they
    // are, and the drafted steps are not written.
    const known = db.testCases.where({ testCaseSectionId: section.id, title }).first();
    const about = { title, ...said, platform: [run.platform], testCaseSectionId: section.id };
    const testCase = known ?? addTestCase(db, project, { ...about, creatorId: run.userId });
    if (!known) {
      setSteps(
        db,
        testCase,
        written.map((step, displayOrder) => stepInput(step, displayOrder, designs)),
      );
      created.push(testCase.id);
    }
    ids[ref] = testCase.id;
    // Steps are read back from the store, so that a reused test case is mapped to the ids it
    // really has.
    const stored = db.testCaseSteps
      .where({ testCaseId: testCase.id })
      .slice(0, DISCOVERY_LIMITS.stepsPerCase);
    // Positions count from 1 in the mapping: the third step of reference 'a' is found under 'a:3'.
    for (const [index, { id }] of stored.entries()) steps[`${ref}:${index + 1}`] = id;
  }
  return { ids, steps, created };
}

type Written = AssetDraft['testCases'][number]['steps'][number];

/**
 * The expected result is plain text and is escaped before it goes into markup. A step whose design
 * has no stored id is kept, without a design.
 */
const stepInput = ({ title, expected, design }: Written, displayOrder: number, designs: Ids): StepInput => ({
  title,
  descriptionHTML: null,
  expectedResultHTML: `<p>${escapeMarkup(expected)}</p>`,
  designIds: designs[design] ? [designs[design]] : [],
  displayOrder,
});
