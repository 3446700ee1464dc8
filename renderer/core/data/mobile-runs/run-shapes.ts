import { z } from 'zod';

/** What the screens of mobile runs can't do without in a reply. */
const text = z.string();

const version = z.looseObject({
  id: text,
  versionNumber: z.number(),
  definition: z.looseObject({ appId: text, platform: text }),
});

const event = z.looseObject({ id: text, stepId: text, sequence: z.number(), verdict: text });
const attempt = z.looseObject({ id: text, attemptNumber: z.number(), status: text, events: z.array(event) });

export const runShapes = {
  version,
  versions: z.array(version),
  devices: z.array(z.looseObject({ id: text, agentId: text, deviceKey: text, platform: text, status: text })),
  runs: z.array(z.looseObject({ id: text, status: text })),
  run: z.looseObject({
    id: text,
    projectId: text,
    status: text,
    scenarioSnapshot: z.looseObject({ steps: z.array(z.looseObject({ id: text, action: text })) }),
    scenarioVersion: z.looseObject({ testCaseId: text }),
    attempts: z.array(attempt),
    reflections: z.array(z.looseObject({ id: text })),
  }),
  queued: z.looseObject({ id: text }),
  retried: z.looseObject({
    run: z.looseObject({ status: text }),
    attempt: z.looseObject({ id: text, status: text }),
  }),
  evidence: z.looseObject({
    items: z.array(z.looseObject({ id: text, kind: text, availability: text, mimeType: text })),
    total: z.number(),
  }),
};
