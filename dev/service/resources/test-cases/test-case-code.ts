import { get, type Route } from '../../core/routes.ts';

export const testCaseCodeRoutes: Route[] = [
  /** A project without environments has nowhere to run a script, so none can be made. */
  get('/api/testcases/:testCaseId/code', { right: 'read' }, ({ project, params, db }) => {
    db.testCases.get(params.testCaseId, project);
    return {
      web: null,
      mobile: [],
      mobileRefreshing: false,
      environments: [],
      environmentId: null,
      canGenerate: false,
      generation: null,
    };
  }),
];
