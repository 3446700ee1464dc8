import { z } from 'zod';

/** What the screens of mobile runs can't do without in a reply. */
const text = z.string();

const version = z.object({
  id: text,
  versionNumber: z.number(),
  definition: z.object({ appId: text, platform: text }),
});

const event = z.object({ id: text, stepId: text, sequence: z.number(), verdict: text });
const attempt = z.object({ id: text, attemptNumber: z.number(), status: text, events: z.array(event) });

export const runShapes = {
  version,
  versions: z.array(version),
  devices: z.array(z.object({ id: text, agentId: text, deviceKey: text, platform: text, status: text })),
  runs: z.array(z.object({ id: text, status: text })),
  run: z.object({
    id: text,
    projectId: text,
    status: text,
    scenarioSnapshot: z.object({ steps: z.array(z.object({ id: text, action: text })) }),
    scenarioVersion: z.object({ testCaseId: text }),
    attempts: z.array(attempt),
    reflections: z.array(z.object({ id: text })),
  }),
  queued: z.object({ id: text }),
  retried: z.object({
    run: z.object({ status: text }),
    attempt: z.object({ id: text, status: text }),
  }),
  evidence: z.object({
    items: z.array(z.object({ id: text, kind: text, availability: text, mimeType: text })),
    total: z.number(),
  }),
};
