import { z } from 'zod';
import { RECORD_STATUSES } from './test-records/record-status.ts';

/**
 * What screens read of the service's replies. A reply without something that its screen can't do without counts as a
 * failed request, with a message and a way to try again. So does one without what a form sends back: a list that was
 * filled in here would be stored as empty. Whatever only adds to a screen costs itself alone when it is missing or odd.
 */
const record = z.looseObject;
const text = z.string();
const texts = z.array(text);

/** These are empty when the reply has nothing of use. */
const anyText = text.catch('');
const anyTexts = texts.catch(() => []);
const anyOf = <Item extends z.ZodType>(item: Item) =>
  z
    .array(z.unknown())
    .catch(() => [])
    .transform((items) => items.flatMap((one) => item.safeParse(one).data ?? []));

/** An unknown number is no 0. */
const anyCount = z.number().optional().catch(undefined);

const pageOf = <Item extends z.ZodType>(item: Item, more: z.ZodRawShape = {}) =>
  record({
    data: z.array(item),
    total: anyCount,
    pagination: record({ page: z.number(), totalPages: z.number(), hasNext: z.boolean() }),
    ...more,
  }).transform(({ total, ...page }) => {
    const isWhole = page.pagination.page === 1 && !page.pagination.hasNext;
    return { ...page, total: total ?? (isWhole ? page.data.length : undefined) };
  });

/** A whole project, without its totals: no screen shows them, and changes made here don't touch them. */
const snapshotOf = (parts: z.ZodRawShape) =>
  record(parts).transform(({ total: _, totals: _all, ...snapshot }) => snapshot);

const titled = record({ id: text, title: text });
const rule = record({ id: text, description: text });
const tag = record({ id: text, name: text });

const testCase = titled.extend({ platform: anyTexts, labels: anyTexts, designs: anyOf(titled) });
/** Null is for a design without a place on the canvas. */
const anyPlace = z.number().nullable().catch(null);
const design = titled.extend({
  tags: z.array(tag),
  ruleIds: anyTexts,
  canvasX: anyPlace,
  canvasY: anyPlace,
});
const runner = record({ id: text, name: text });

/** A result that no test case has may be left out. */
const statusCounts = record(
  Object.fromEntries(RECORD_STATUSES.map((status) => [status, z.number().catch(0)])),
);
const testRecord = record({
  id: text,
  status: text,
  testCase: titled.extend({ labels: anyTexts }).optional().catch(undefined),
});

/** Somebody without a name is called by the address. */
const person = record({ name: anyText, email: anyText }).transform((user) => ({
  ...user,
  name: user.name || user.email,
}));

const archivedDesign = titled.extend({ prds: anyOf(rule), testCases: anyOf(titled) });
const archivedLine = record({ id: text, sourceDesignSnapshotId: text, targetDesignSnapshotId: text });

const savedFlow = record({ designs: z.array(titled), connections: anyOf(archivedLine) })
  .nullable()
  .catch(null);
const savedSnapshot = record({
  version: z.number(),
  title: text,
  diagram: savedFlow,
  designCount: anyCount,
  testCaseCount: anyCount,
});
const savedTestCase = titled.extend({
  steps: z.array(record({ id: text, designIds: anyTexts })),
  designReferences: anyOf(record({ id: text })),
  platform: anyTexts,
  labels: anyTexts,
});

export const shapes = {
  /** Projects, sections, milestones and plans. */
  titled,
  titledPage: pageOf(titled),
  members: z.array(record({ id: text, userId: text, role: text, user: person })),
  invitations: z.array(record({ id: text, email: text })),
  testCasePage: pageOf(testCase),
  testCaseDetail: testCase.extend({
    platform: texts,
    labels: texts,
    steps: z.array(record({ id: text, designs: z.array(titled) })),
  }),
  hierarchy: snapshotOf({ testCases: z.array(testCase), sections: z.array(titled) }),
  designDetail: design.extend({
    rules: anyOf(rule),
    testCases: anyOf(titled),
    createdBy: record({}).catch(() => ({})),
  }),
  mapping: snapshotOf({
    designs: z.array(design),
    rules: z.array(rule),
    ruleGroups: z.array(titled),
    testCases: z.array(testCase.extend({ designIds: texts, stepDesignIds: texts })),
    testCaseSections: z.array(titled),
  }),
  designGraph: snapshotOf({
    designs: z.array(design),
    connections: z.array(record({ id: text, sourceDesignId: text, targetDesignId: text })),
    visibleDesignIds: texts,
  }),
  tags: z.array(tag),
  runner,
  runnerPage: pageOf(runner),
  recordPage: pageOf(testRecord, { statusCounts: statusCounts.optional().catch(undefined) }),
  stepResults: z.array(record({ id: text, status: text })),
  flowChart: record({ designs: z.array(archivedDesign), connections: anyOf(archivedLine) }),
  archivedTestCase: record({
    snapshot: record({ title: anyText, archivedAt: anyText }),
    steps: z.array(record({ status: text })),
    memos: anyOf(record({ contentHTML: text })),
  }),
  snapshotPage: record({
    data: z.array(savedSnapshot.extend({ id: text })),
    pagination: record({ totalPages: z.number() }),
  }),
  snapshot: savedSnapshot
    .extend({ schemaVersion: z.number(), testCases: z.array(titled) })
    .transform(({ testCaseCount, ...saved }) => ({
      ...saved,
      testCaseCount: testCaseCount ?? saved.testCases.length,
    })),
  snapshotDesign: record({
    design: record({ title: text }),
    rules: anyOf(rule),
    testCases: anyOf(savedTestCase),
  }),
  snapshotTestCase: record({ testCase: savedTestCase }),
};

/**
 * The payload as the screens read it: a shape that names only some of the fields has to be loose, or the others get
 * lost. An absent payload passes here, as `requireData` refuses it.
 */
export function readShape<Data>(shape: z.ZodType | undefined, payload: Data): Data {
  if (!shape || payload === null || payload === undefined) return payload;
  const { data, error } = shape.safeParse(payload);
  const [issue] = error?.issues ?? [];
  if (issue) throw new Error(`API response data is malformed at "${issue.path.join('.')}".`);
  return data as Data;
}
