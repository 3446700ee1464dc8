/**
 * Builds routes: project `7` and milestone `3` give `/projects/7/milestones/3`.
 */
export const milestonesPath = (projectId: string) => `/projects/${projectId}/milestones`;

export const milestonePath = (projectId: string, milestoneId: string) =>
  `${milestonesPath(projectId)}/${milestoneId}`;
