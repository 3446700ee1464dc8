/*
 * Serves AI drafting of test cases: it lists the model profiles, generates drafts and applies
 * whichever drafts are sent back. Generation checks the profile, the designs and their
 * connections, writes the drafts, charges the project and answers in newline-delimited JSON,
 * progress first and the result last. Applying is a separate request that has to carry the drafts
 * in full; it checks the hierarchy version and the section, then adds test cases with their steps.
 */
import { z } from 'zod';
import { Id, Uuid } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { get, Plain, post, type Route } from '../../core/routes.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { setSteps } from '../test-cases/test-case-steps.ts';
import { addTestCase } from '../test-cases/test-cases.ts';
import { chargeFor } from './credits.ts';
import { writeDrafts } from './written-drafts.ts';

const path = '/api/projects/:projectId/ai-testcase-drafts';

const profiles = [
  { id: 'gpt-5', name: 'GPT-5', model: 'openai/gpt-5', provider: 'OpenAI', disabled: false },
  { id: 'sonnet', name: 'Claude Sonnet', model: 'claude-sonnet', provider: 'Anthropic', disabled: false },
  { id: 'gemini', name: '', model: 'gemini-3-pro', provider: 'Google Gemini', disabled: false },
  { id: 'house', name: 'Vostrel Large', model: 'vostrel-large', provider: '', disabled: true },
];

const Request = z.object({
  profileId: z.string(),
  mode: z.enum(['pipeline', 'fast']),
  featureDescription: z.string().trim().min(3).max(5000),
  designIds: z.array(Id).min(1),
  ruleIds: z.array(Id),
  requestKey: Uuid,
  maxSteps: z.int().min(1).max(100).optional(),
  existingDraftTitles: z.array(z.string().min(1)).default([]),
  streamProgress: z.literal(true),
});

/**
 * These message keys are handed to the schemas below, so that a broken limit reports its own key
 * in place of zod's text.
 */
const { input, title, description, steps } = {
  input: 'api.error.aiDraftApply.input',
  title: 'api.error.aiDraftApply.title',
  description: 'api.error.aiDraftApply.description',
  steps: 'api.error.aiDraftApply.steps',
};

/**
 * A title may be null but not blank: trimming comes before the minimum, so a title of spaces
 * fails.
 */
const Step = z.object({
  title: z.string(steps).trim().min(1, steps).max(500, steps).nullable(),
  descriptionHTML: z.string(steps),
  sceneId: Id.nullable(),
  status: z.string(),
});

const Application = z.object({
  expectedVersion: z.string(),
  testCaseSectionId: Id.nullable(),
  drafts: z
    .array(
      z.object({
        title: z.string().trim().min(1, title).max(500, title),
        description: z.string().max(10_000, description).nullable(),
        steps: z.array(Step).max(500, steps),
      }),
    )
    .min(1, input)
    .max(30, input),
});

/** Drafts of test cases. Nothing is stored before they are applied. */
export const aiDraftRoutes: Route[] = [
  get(path, { right: 'read' }, () => ({ profiles })),

  post(
    path,
    { right: 'write', body: Request, invalid: 'api.error.aiTestCase.inputInvalid' },
    ({ project, body, db }) => {
      // An unknown profile and a disabled one get the same refusal, so the client need not tell
      // them apart.
      const isOffered = profiles.some(({ id, disabled }) => id === body.profileId && !disabled);
      if (!isOffered) refuse(409, 'api.error.ai.modelUnavailable');
      const designs = body.designIds.map((id) => db.designs.get(id, project));
      const connections = connectionsAmong(db, project, body.designIds);
      const drafts = writeDrafts(body, designs);
      // The charge comes after the checks and the writing, so a refusal above costs nothing.
      // chargeFor can still refuse for lack of credits, and then the drafts are never sent.
      const credits = chargeFor(db, project, body);
      const context = { designs: designs.length, rules: body.ruleIds.length, connections };
      const data = { drafts, context, credits, usedProfileId: body.profileId };
      return stream(body.mode, { code: 200, data });
    },
  ),

  post(
    `${path}/apply`,
    { right: 'write', body: Application, invalid: 'api.error.aiDraftApply.input' },
    ({ project, user, body, db }) => {
      db.versions.expect(project, 'hierarchy', body.expectedVersion, 'api.error.aiDraftApply.version');
      const { testCaseSectionId } = body;
      const section = db.testCaseSections.find(testCaseSectionId);
      // Null means no section and passes. An id that finds nothing is refused like one from
      // another project, because undefined does not equal the project's id.
      if (testCaseSectionId && section?.projectId !== project.id)
        refuse(409, 'api.error.aiDraftApply.section');
      for (const { steps, ...fields } of body.drafts) {
        const testCase = addTestCase(db, project, { ...fields, testCaseSectionId, creatorId: user.id });
        // The position in the request becomes the stored order, counted from 0. The single sceneId
        // turns into a list of one design or none.
        const stored = steps.map(({ title, descriptionHTML, sceneId }, displayOrder) => {
          const designIds = sceneId ? [sceneId] : [];
          if (sceneId && db.designs.find(sceneId)?.projectId !== project.id)
            refuse(409, 'api.error.aiDraftApply.design');
          return { title, descriptionHTML, expectedResultHTML: null, designIds, displayOrder };
        });
        setSteps(db, testCase, stored);
      }
      return { createdCount: body.drafts.length };
    },
  ),
];

/** Every design of several has to be joined with another one. */
function connectionsAmong(db: Records, project: Project, designIds: string[]): number {
  // Giving the same list for both ends leaves out connections that lead to a design outside the
  // request.
  const ends = { projectId: project.id, sourceDesignId: designIds, targetDesignId: designIds };
  const connections = db.designConnections.where(ends).all();
  const joined = new Set(connections.flatMap((line) => [line.sourceDesignId, line.targetDesignId]));
  // With designs A, B and C, a lone connection from A to B leaves C unjoined, and the request is
  // refused. Two separate pairs, A to B and C to D, pass. A single design needs no connection.
  const isWhole = designIds.length === 1 || designIds.every((id) => joined.has(id));
  if (!isWhole) refuse(400, 'api.error.aiTestCase.disconnectedDesigns');
  return connections.length;
}

/**
 * Each row holds a phase, the requests sent so far and the answers received so far. The keys also
 * serve as the type of the mode that stream accepts.
 */
const exchanges = {
  pipeline: [
    ['preparing', 0, 0],
    ['generating', 1, 0],
    ['generated', 1, 1],
    ['reviewing', 2, 1],
    ['reviewed', 2, 2],
  ],
  fast: [
    ['preparing', 0, 0],
    ['generating', 1, 0],
    ['generated', 1, 1],
  ],
} as const;

/**
 * The text is put together in full before it is returned. The elapsed time comes from the row's
 * position, not from a clock: 'reviewed' is at index 4 and reports 4000.
 */
function stream(mode: keyof typeof exchanges, body: unknown): Plain {
  const progress = exchanges[mode].map(([phase, sent, received], step) => ({
    type: 'progress',
    data: { phase, sent, received, elapsedMs: step * 1000 },
  }));
  const lines = [...progress, { type: 'result', status: 200, body }];
  // Each object takes one line, the last included. JSON escapes line breaks inside strings, so a
  // reader can split on the newline.
  const text = lines.map((line) => `${JSON.stringify(line)}\n`).join('');
  return new Plain(text, { 'content-type': 'application/x-ndjson; charset=utf-8' });
}
