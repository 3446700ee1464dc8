import { z } from 'zod';

/**
 * The fields that screens can't do without. A reply that lacks one counts as a failed request, with a message and a
 * way to try again; all other fields may be missing or new.
 */
const text = z.string();
const texts = z.array(text);
const titled = z.object({ id: text, title: text });

const pageOf = (item: z.ZodType) =>
  z.object({
    data: z.array(item),
    total: z.number(),
    pagination: z.object({ page: z.number(), totalPages: z.number(), hasNext: z.boolean() }),
  });

const testCase = titled.extend({ platform: texts, labels: texts, designs: z.array(titled) });
const testCaseStep = z.object({ id: text, designs: z.array(titled) });
const design = titled.extend({ tags: z.array(z.object({ id: text, name: text })), ruleIds: texts });
const runner = z.object({ id: text, name: text });
const record = z.object({ id: text, status: text });

const hierarchy = z.object({
  testCases: z.array(testCase),
  sections: z.array(titled),
  totals: z.object({ testCases: z.number() }),
});

const mapping = z.object({
  designs: z.array(design),
  rules: z.array(z.object({ id: text, description: text })),
  ruleGroups: z.array(titled),
  testCases: z.array(testCase.extend({ designIds: texts, stepDesignIds: texts })),
  testCaseSections: z.array(titled),
  totals: z.object({ testCases: z.number(), testCaseDesignLinks: z.number() }),
});

const designGraph = z.object({
  designs: z.array(design),
  connections: z.array(z.object({ id: text, sourceDesignId: text, targetDesignId: text })),
  totals: z.object({ connections: z.number() }),
  visibleDesignIds: texts,
});

const member = z.object({ id: text, userId: text, role: text, user: z.object({ name: text, email: text }) });

const flowChart = z.object({
  designs: z.array(titled.extend({ testCases: z.array(titled) })),
  connections: z.array(z.object({ id: text, sourceDesignSnapshotId: text, targetDesignSnapshotId: text })),
});

const archivedTestCase = z.object({
  snapshot: z.object({ title: text, archivedAt: text }),
  steps: z.array(z.object({ status: text })),
  memos: z.array(z.object({ contentHTML: text })),
});

const savedFlow = z
  .object({ designs: z.array(titled), connections: z.array(z.object({ id: text })) })
  .nullable();
const savedSnapshot = z.object({ version: z.number(), title: text, createdAt: text, diagram: savedFlow });
const savedTestCase = titled.extend({
  steps: z.array(z.object({ id: text, designIds: texts })),
  designReferences: z.array(z.object({ id: text })),
  platform: texts,
  labels: texts,
});

export const shapes = {
  /** Projects, sections, milestones and plans. */
  titled,
  titledPage: pageOf(titled),
  members: z.array(member),
  invitations: z.array(z.object({ id: text, email: text })),
  testCasePage: pageOf(testCase),
  testCaseDetail: testCase.extend({ steps: z.array(testCaseStep) }),
  hierarchy,
  designDetail: design.extend({
    rules: z.array(z.object({ id: text, description: text })),
    testCases: z.array(titled),
  }),
  mapping,
  designGraph,
  tags: z.array(z.object({ id: text, name: text })),
  runner,
  runnerPage: pageOf(runner),
  recordPage: pageOf(record),
  stepResults: z.array(record),
  flowChart,
  archivedTestCase,
  snapshotPage: pageOf(savedSnapshot.extend({ id: text })),
  snapshot: savedSnapshot.extend({ schemaVersion: z.number(), testCases: z.array(titled) }),
  snapshotDesign: z.object({
    design: z.object({ title: text }),
    rules: z.array(z.object({ id: text, description: text })),
    testCases: z.array(savedTestCase),
  }),
  snapshotTestCase: z.object({ testCase: savedTestCase }),
};

/** An absent payload passes here, as `requireData` refuses it. */
export function checkShape(shape: z.ZodType | undefined, payload: unknown): void {
  if (!shape || payload === null || payload === undefined) return;
  const issue = shape.safeParse(payload).error?.issues[0];
  if (issue) throw new Error(`API response data is malformed at "${issue.path.join('.')}".`);
}
