/** What the editor sends beside title and place when nothing was entered. */
export const blankContent = {
  ...{ description: null, type: null, priority: null, status: null, version: null },
  ...{ platform: [], labels: [], references: null, preconditions: null, steps: [] },
};
