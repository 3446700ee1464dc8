/*
 * Lets an agent store a mapping of screen targets for one app build, either from scratch or on top
 * of an earlier mapping. The schemas check the shape first; the handler then looks up the app and
 * the base, merges the targets and adds a new record. The base record itself is not changed.
 */
import { z } from 'zod';
import { Id, Moment } from '../core/input.ts';
import { refuse } from '../core/refusal.ts';
import { post, type Route } from '../core/routes.ts';

/**
 * Lowercase hex only, 64 digits, the length of a SHA-256 digest.
 */
const Hash = z.string().regex(/^[0-9a-f]{64}$/);
const name = z.string().min(1).max(200);

const AndroidAppBuild = z.strictObject({
  schemaVersion: z.literal(1),
  platform: z.literal('ANDROID'),
  packageName: name,
  apks: z
    .array(z.strictObject({ name: z.string().endsWith('.apk'), sha256: Hash }))
    .min(1)
    .max(200),
  fingerprint: Hash,
});

const Target = z.strictObject({
  id: name,
  screenId: name,
  selectorStrategy: z.enum(['resourceId', 'accessibilityId']),
  selectorValue: z.string().min(1).max(500),
  label: z.string().max(1000),
  role: z.string().min(1).max(120),
  allowedActions: z
    .array(z.enum(['tap', 'waitFor', 'assertVisible', 'assertText', 'input']))
    .min(1)
    .max(5),
  matchCount: z.literal(1),
});

const Mapping = z.strictObject({
  appBuild: AndroidAppBuild,
  projectId: Id,
  appId: Id,
  appRevision: Moment,
  sessionId: Id,
  captureRef: name,
  capturedAt: z.int().positive(),
  captureExpiresAt: z.int().positive(),
  baseMappingRef: z.string().nullable(),
  targets: z.array(Target).min(1).max(200),
});

const invalid = 'api.error.mobileScenario.validationInput';

export const scenarioMappingRoutes: Route[] = [
  post(
    '/api/mobile-automation/agents/scenario-mappings',
    { caller: 'agent', right: 'write', body: Mapping, invalid },
    ({ project, agent, body, db }) => {
      const app = db.mobileApps.get(body.appId, project, body.appRevision);
      // Null and an empty string both mean that there is no base.
      const base = body.baseMappingRef ? db.scenarioMappings.get(body.baseMappingRef, project) : undefined;
      const fresh = new Set(body.targets.map((target) => target.id));
      // A sent target replaces the base target with the same id. Base [a, b] with sent [b, c]
      // gives a from the base, followed by the new b and c.
      const targets = [...(base?.targets.filter(({ id }) => !fresh.has(id)) ?? []), ...body.targets];
      // The schema limits just the sent list, so the merged one is checked again: 150 kept and 60
      // new targets make 210 and are refused before anything is stored.
      if (targets.length > 200) refuse(413, invalid);
      const mapping = db.scenarioMappings.add({
        projectId: project.id,
        appId: app.id,
        agentId: agent.id,
        appBuild: body.appBuild,
        targets,
        capturedAt: new Date(body.capturedAt).toISOString(),
        expiresAt: new Date(body.captureExpiresAt).toISOString(),
      });
      const { id, projectId, appId, capturedAt, expiresAt } = mapping;
      return { id, projectId, appId, targetCount: targets.length, capturedAt, expiresAt };
    },
  ),
];
