/*
 * Replaces the whole list of steps of a test case with the list a client sends. setSteps matches
 * inputs to stored steps by id, removes what is left out, then changes or adds the rest one by
 * one. Each step is written before setDesigns runs, because the design links need the id of a step
 * that exists.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import type { Records } from '../../records/records.ts';
import type { TestCase, TestCaseStep } from '../../records/test-cases.ts';

export const StepInput = z.object({
  /** A stored step that keeps its identity. */
  id: Id.optional(),
  title: z.string().max(500).nullable(),
  descriptionHTML: z.string().max(100_000).nullable(),
  expectedResultHTML: z.string().max(100_000).nullable(),
  designIds: z.array(Id).max(1000),
  displayOrder: z.int().min(0),
});
export type StepInput = z.infer<typeof StepInput>;

/** Makes these the steps of a test case; stored ones that are not among them go. */
export function setSteps(db: Records, testCase: TestCase, inputs: StepInput[]): void {
  const stored = db.testCaseSteps.where({ testCaseId: testCase.id }).all();
  // New steps put undefined into this set, which does no harm, since it is only asked about ids of
  // stored steps.
  const kept = new Set(inputs.map((input) => input.id));
  for (const step of stored) if (!kept.has(step.id)) db.testCaseSteps.remove(step);
  // The numbers sent matter only for sorting; the index replaces them below. Inputs with 5, 2 and
  // 9 are stored as 1, 0 and 2, and equal numbers keep the order in which they came.
  const ordered = inputs.toSorted((one, other) => one.displayOrder - other.displayOrder);
  for (const [displayOrder, { id, designIds, ...texts }] of ordered.entries()) {
    const fields = { ...texts, displayOrder };
    const former = stored.find((step) => step.id === id);
    // An id must belong to a step of this very test case, so a step of another one cannot be taken
    // over.
    if (id && !former) refuse(400, 'api.error.testCase.inputInvalid');
    const step = former
      ? db.testCaseSteps.change(former, fields)
      : db.testCaseSteps.add({ ...fields, testCaseId: testCase.id });
    setDesigns(db, testCase, step, designIds);
  }
}

function setDesigns(db: Records, testCase: TestCase, step: TestCaseStep, designIds: string[]): void {
  const links = db.testCaseDesigns.where({ stepId: step.id }).all();
  // The order counts as well: the same ids in another order remove the links and add them anew.
  if (links.map((link) => link.designId).join() === designIds.join()) return;
  for (const link of links) db.testCaseDesigns.remove(link);
  const owner = { projectId: testCase.projectId, testCaseId: testCase.id, stepId: step.id };
  for (const id of designIds) {
    const design = db.designs.get(id, { id: testCase.projectId });
    db.testCaseDesigns.add({ ...owner, designId: design.id });
  }
}
