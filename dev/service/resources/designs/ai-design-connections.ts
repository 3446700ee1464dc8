/*
 * Offers a fixed list of models and draws connections between designs in the order in which they
 * are given. The post route pairs neighbours, skips pairs that are already connected and reports
 * how many it added. The model and prompt in the request have no influence on the result.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { get, post, type Route } from '../../core/routes.ts';

const path = '/api/projects/:projectId/ai-design-connections';

const models = [
  { id: 'openai/gpt-5', name: 'GPT-5', provider: 'openai' },
  { id: 'anthropic/claude-sonnet', name: 'Claude Sonnet', provider: 'anthropic' },
  { id: 'mistral-large', name: 'mistral-large', provider: 'MISTRAL' },
];

/**
 * At least two designs are needed, as a single one has no neighbour.
 */
const Request = z.object({
  designIds: z.array(Id).min(2),
  model: z.string().min(1),
  expectedVersion: z.string(),
  prompt: z.string().trim().min(1).max(2000).optional(),
});

/** Stands in for the model: it joins each design with the next one, where no line is yet. */
export const aiDesignConnectionRoutes: Route[] = [
  get(path, { right: 'read' }, () => ({ models, defaultModel: models[0]?.id })),

  post(
    path,
    { right: 'write', body: Request, invalid: 'api.error.designConnection.inputInvalid' },
    ({ project, body: { designIds, expectedVersion }, db }) => {
      if (expectedVersion) db.versions.expect(project, 'graph', expectedVersion);
      const designs = designIds.map((id) => db.designs.get(id, project));
      let createdCount = 0;
      for (const [index, { id: targetDesignId }] of designs.entries()) {
        // The first design has none before it and is skipped. Designs A, B, C give A to B and B to
        // C.
        const sourceDesignId = designs[index - 1]?.id;
        if (!sourceDesignId) continue;
        const ends = { projectId: project.id, sourceDesignId, targetDesignId };
        // The direction counts: a line from B to A doesn't stand in the way of one from A to B.
        if (db.designConnections.where(ends).count() > 0) continue;
        const look = {
          color: '#7950F2',
          lineType: 'SMOOTHSTEP',
          sourceHandle: null,
          targetHandle: null,
        } as const;
        db.designConnections.add({ ...ends, ...look, origin: 'AI' });
        createdCount += 1;
      }
      return { createdCount };
    },
  ),
];
