/*
 * Adds, restyles and removes the connections between two designs of a project. Each handler first
 * checks the graph version the caller last saw, then finds its rows, and writes last. The ends and
 * handles are fixed once a connection is added, since a change passes on just color and line type.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { del, patch, post, type Route } from '../../core/routes.ts';

const Look = z.object({
  color: z.string().regex(/^#[0-9a-f]{6}$/i),
  lineType: z.enum(['SMOOTHSTEP', 'STRAIGHT', 'STEP', 'BEZIER']),
});

/**
 * The defaults stand here and not in Look, so a change must name both color and line type and
 * cannot reset one by omission.
 */
const Connection = z.object({
  projectId: Id,
  sourceDesignId: Id,
  targetDesignId: Id,
  sourceHandle: z.enum(['t-s', 'b-s', 'l-s', 'r-s']).nullable(),
  targetHandle: z.enum(['t-t', 'b-t', 'l-t', 'r-t']).nullable(),
  color: Look.shape.color.default('#7950F2'),
  lineType: Look.shape.lineType.default('SMOOTHSTEP'),
  expectedVersion: z.string(),
});

const invalid = 'api.error.designConnection.inputInvalid';

export const designConnectionRoutes: Route[] = [
  post(
    '/api/design-connections',
    { right: 'write', body: Connection, invalid },
    ({ project, body: { expectedVersion, ...line }, db }) => {
      db.versions.expect(project, 'graph', expectedVersion);
      const { sourceDesignId, targetDesignId } = line;
      if (sourceDesignId === targetDesignId) refuse(400, 'api.error.designConnection.sameDesign');
      // Each end yields one row, so two rows mean both are in this project. Equal ends must be
      // refused before this, or they would count as one row and be reported as a project mismatch.
      const ends = db.designs.where({ projectId: project.id, id: [sourceDesignId, targetDesignId] });
      if (ends.count() < 2) refuse(400, 'api.error.designConnection.projectMismatch');
      // Direction counts, handles do not: with A to B present, B to A is accepted, but a second A
      // to B at other handles is refused.
      const same = db.designConnections.where({ projectId: project.id, sourceDesignId, targetDesignId });
      if (same.count() > 0) refuse(409, 'api.error.designConnection.duplicate');
      return db.designConnections.add({ ...line, origin: 'MANUAL' });
    },
  ),

  patch(
    '/api/design-connections/:connectionId',
    { right: 'write', body: Look.extend({ projectId: Id, expectedVersion: z.string() }), invalid },
    ({ project, params, body: { color, lineType, expectedVersion }, db }) => {
      db.versions.expect(project, 'graph', expectedVersion);
      return db.designConnections.change(db.designConnections.get(params.connectionId, project), {
        color,
        lineType,
      });
    },
  ),

  del(
    '/api/design-connections/:connectionId',
    { right: 'write', query: z.object({ expectedVersion: z.string() }), invalid },
    ({ project, params, query, db }) => {
      db.versions.expect(project, 'graph', query.expectedVersion);
      db.designConnections.remove(db.designConnections.get(params.connectionId, project));
    },
  ),
];
