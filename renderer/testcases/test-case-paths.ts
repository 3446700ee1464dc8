/** The in-app paths of the test cases of a project. The public pages of the web service have the same ones. */
export const testCasesPath = (projectId: string) => `/projects/${encodeURIComponent(projectId)}/testcase`;

export const testCasePath = (projectId: string, testCaseId: string) =>
  `${testCasesPath(projectId)}/${encodeURIComponent(testCaseId)}`;
