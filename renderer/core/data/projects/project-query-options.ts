/**
 * Most screens ask for the project and its members: those that open together share a reading. Coming back to the
 * window always brings a new one, so that a role changed elsewhere soon takes effect here.
 */
export const PROJECT_QUERY_OPTIONS = { staleTime: 10_000, refetchOnWindowFocus: 'always' } as const;
