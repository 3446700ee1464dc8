/*
 * Copies designs, with their rules, connections and test cases, into a form that stands apart from
 * the live records. References between copies are rewritten with the same id prefix as the copies
 * themselves, so they still match inside the archive. A snapshot is built from the designs the
 * caller chose; the copying of rules and connections is also used for flow charts.
 */
import type { Diagram, Snapshot, SnapshotDesign, SnapshotTestCase } from '../../records/archives.ts';
import type { Design } from '../../records/designs.ts';
import type { Project, Tag } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import type { TestCase } from '../../records/test-cases.ts';
import { shownSteps, shownTestCases } from '../test-cases/test-case-views.ts';
import { byId } from './design-views.ts';

/** The id that a copy in an archive bears; the original may be gone or changed. */
export const copyOf = (id: string) => `copy_${id}`;

export function takeSnapshot(
  db: Records,
  project: Project,
  user: { id: string },
  title: string,
  designs: Design[],
  tags: Tag[],
): Snapshot {
  const designIds = designs.map((design) => design.id);
  // Test cases are reached through the chosen designs, so one that is linked to none of them is
  // not in the snapshot.
  const testCaseIds = db.testCaseDesigns.where({ designId: designIds }).values('testCaseId');
  const testCases = db.testCases.where({ id: testCaseIds }).all();
  // The first snapshot of a project gets version 1. After that the number is one above the row
  // that first returns, so this relies on the newest snapshot coming first.
  return db.snapshots.add({
    projectId: project.id,
    version: (db.snapshots.where({ projectId: project.id }).first()?.version ?? 0) + 1,
    title,
    createdById: user.id,
    filterTags: tags.map(({ id, name }) => ({ id, name })),
    designs: designs.map((design) => copiedDesign(db, design)),
    connections: copiedConnections(db, designIds),
    testCases: testCases.map((testCase) => copiedTestCase(db, testCase, new Set(designIds))),
  });
}

/**
 * Both ends must be among the given designs. With A and B given, a line from A to C is dropped, as
 * it would point to a design that has no copy.
 */
export function copiedConnections(db: Records, designIds: string[]): Diagram['connections'] {
  const lines = db.designConnections.where({ sourceDesignId: designIds, targetDesignId: designIds }).all();
  return lines.map(({ id, sourceDesignId, targetDesignId }) => ({
    id: copyOf(id),
    sourceDesignSnapshotId: copyOf(sourceDesignId),
    targetDesignSnapshotId: copyOf(targetDesignId),
  }));
}

export function copiedRules(db: Records, designId: string) {
  const ruleIds = db.ruleDesigns.where({ designId }).values('ruleId');
  // A rule without a group, or whose group is not found, gets an undefined title; the caller
  // decides how to show that.
  const groups = byId(db.ruleGroups.where({}).all());
  return db.rules
    .where({ id: ruleIds })
    .all()
    .map((rule) => ({
      id: copyOf(rule.id),
      ruleGroupTitle: groups.get(rule.ruleGroupId ?? '')?.title,
      description: rule.description,
    }));
}

function copiedDesign(db: Records, design: Design): SnapshotDesign {
  const { title, imageUrl, description, createdAt, updatedAt } = design;
  const testCaseIds = db.testCaseDesigns.where({ designId: design.id }).values('testCaseId').map(copyOf);
  const rules = copiedRules(db, design.id);
  return { id: copyOf(design.id), title, imageUrl, description, createdAt, updatedAt, rules, testCaseIds };
}

/**
 * The scope holds the live ids of the designs in the snapshot, not their copied ids.
 */
function copiedTestCase(db: Records, testCase: TestCase, scope: Set<string>): SnapshotTestCase {
  const [shown] = shownTestCases(db, [testCase]);
  const steps = shownSteps(db, testCase);
  // These are all designs linked to the test case, even those outside the snapshot. If it is
  // linked to D1 and D2 and just D1 was chosen, D2 is still listed, with inScope false.
  const references = byId(
    db.designs.where({ id: db.testCaseDesigns.where({ testCaseId: testCase.id }).values('designId') }).all(),
  );
  const { caseNumber, type, priority, status, version, platform, labels } = testCase;
  return {
    id: copyOf(testCase.id),
    title: testCase.title,
    sectionTitle: shown?.testCaseSection?.title,
    description: testCase.description ?? undefined,
    preconditions: testCase.preconditions ?? undefined,
    steps: steps.map((step) => ({
      id: copyOf(step.id),
      title: step.title ?? '',
      descriptionHTML: step.descriptionHTML ?? '',
      expectedResultHTML: step.expectedResultHTML ?? '',
      designIds: step.designs.map(({ id }) => copyOf(id)),
    })),
    designReferences: [...references.values()].map(({ id, title, imageUrl }) => ({
      id: copyOf(id),
      title,
      imageUrl,
      inScope: scope.has(id),
    })),
    ...{ caseNumber, type, priority, status, version, platform, labels },
    references: testCase.references,
  };
}
