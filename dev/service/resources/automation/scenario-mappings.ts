/*
 * Stores the screen targets that an agent captured for an app, and answers with a summary instead
 * of the targets. A request may build on an earlier mapping, which is merged into a new record and
 * stays unchanged.
 */
import { ScenarioMappingRequest } from '../../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import { refuse } from '../../core/refusal.ts';
import { post, type Route } from '../../core/routes.ts';

const mostTargets = 200;
/** How long screens count as those of the app. */
const lifetime = 30 * 86_400_000;
const invalid = 'api.error.mobileScenario.validationInput';

export const scenarioMappingRoutes: Route[] = [
  post(
    '/api/mobile-automation/agents/scenario-mappings',
    { caller: 'agent', right: 'write', body: ScenarioMappingRequest, invalid },
    ({ project, agent, body, db, clock }) => {
      // This date only decides whether the capture is accepted; the stored mapping gets its own
      // lifetime, counted from now.
      if (body.captureExpiresAt <= clock.now()) refuse(409, invalid);
      const app = db.mobileApps.get(body.appId, project, body.appRevision);
      const base = body.baseMappingRef ? db.scenarioMappings.get(body.baseMappingRef, project) : undefined;
      const fresh = new Set(body.targets.map((target) => target.id));
      // New targets replace old ones of the same id: a base of a and b with a fresh b and c gives
      // a, b, c.
      const targets = [...(base?.targets.filter(({ id }) => !fresh.has(id)) ?? []), ...body.targets];
      // The limit holds for the merged list, so a small request on a large base can exceed it.
      if (targets.length > mostTargets) refuse(413, invalid);
      const mapping = db.scenarioMappings.add({
        projectId: project.id,
        appId: app.id,
        agentId: agent.id,
        appBuild: body.appBuild,
        targets,
        capturedAt: new Date(body.capturedAt).toISOString(),
        expiresAt: clock.iso(lifetime),
      });
      const { id, projectId, appId, capturedAt, expiresAt } = mapping;
      return { id, projectId, appId, targetCount: targets.length, capturedAt, expiresAt };
    },
  ),
];
