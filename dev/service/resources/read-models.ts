/*
 * Answers three read requests with several tables of one project at once, so that a client need
 * not piece them together from separate calls. Each handler loads the project's rows, shapes them
 * with the shared view functions and adds a snapshotVersion. The version names differ: mapping,
 * graph and hierarchy, and the test case deletion route checks against mapping or hierarchy.
 */
import { get, type Route } from '../core/routes.ts';
import { DesignFilter, filteredDesigns } from './designs/design-filter.ts';
import { shownDesigns } from './designs/design-views.ts';
import { shownTestCases } from './test-cases/test-case-views.ts';

const invalid = 'api.error.workspace.filterInvalid';

/** A whole project at once, with the versions that writes send back. */
export const readModelRoutes: Route[] = [
  get(
    '/api/projects/:projectId/mapping-snapshot',
    { right: 'read', query: DesignFilter, invalid },
    ({ project, query, db }) => {
      const ofProject = { projectId: project.id };
      const links = db.testCaseDesigns.where(ofProject).all();
      // Links are grouped once by test case, so the loop below looks them up instead of searching
      // the whole list for each case.
      const linksOf = Map.groupBy(links, (link) => link.testCaseId);
      const testCases = shownTestCases(db, db.testCases.where(ofProject).all()).map((testCase) => {
        // A link without stepId belongs to the case itself, one with stepId to a single step.
        // Links to design A without a step and to B from two steps give designIds [A] and
        // stepDesignIds [B], as the set drops the repeat. The total of design links counts just
        // the first kind, here 1.
        const own = linksOf.get(testCase.id) ?? [];
        return {
          ...testCase,
          designIds: own.filter((link) => !link.stepId).map((link) => link.designId),
          stepDesignIds: [...new Set(own.filter((link) => link.stepId).map((link) => link.designId))],
        };
      });
      return {
        designs: shownDesigns(db, project, filteredDesigns(db, project, query)),
        rules: db.rules.where(ofProject).all(),
        ruleGroups: db.ruleGroups.where(ofProject).all(),
        testCases,
        testCaseSections: db.testCaseSections.where(ofProject).all(),
        totals: {
          testCases: testCases.length,
          testCaseDesignLinks: links.filter((link) => !link.stepId).length,
        },
        workspaceRevision: db.versions.of(project, 'workspace'),
        snapshotVersion: db.versions.of(project, 'mapping'),
      };
    },
  ),

  get(
    '/api/projects/:projectId/design-graph-snapshot',
    { right: 'read', query: DesignFilter, invalid },
    ({ project, query, db }) => {
      const designs = filteredDesigns(db, project, query);
      const visibleDesignIds = designs.map((design) => design.id);
      // This query stays unfiltered for the total. The listed connections need both ends among the
      // visible designs, so with a filter the total can be higher than the length of the list.
      const connections = db.designConnections.where({ projectId: project.id });
      return {
        designs: shownDesigns(db, project, designs),
        connections: connections
          .where({ sourceDesignId: visibleDesignIds, targetDesignId: visibleDesignIds })
          .all(),
        totals: { connections: connections.count() },
        visibleDesignIds,
        workspaceRevision: db.versions.of(project, 'workspace'),
        snapshotVersion: db.versions.of(project, 'graph'),
        complete: true,
      };
    },
  ),

  get('/api/testcases/editor-snapshot', { right: 'read' }, ({ project, db }) => {
    // Both total and totals.testCases carry this list's length.
    const testCases = shownTestCases(db, db.testCases.where({ projectId: project.id }).all());
    return {
      testCases,
      sections: db.testCaseSections.where({ projectId: project.id }).all(),
      total: testCases.length,
      totals: { testCases: testCases.length },
      snapshotVersion: db.versions.of(project, 'hierarchy'),
    };
  }),
];
