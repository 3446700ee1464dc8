/** Each request starts the run panel afresh; its id is new even where the rest is the same. */
type Request = { projectId: string; requestId: string };

/** Shows a run that exists. */
export type SelectedRun = Request & { runId: string };

/** Prepares a test case's run on a device, into a runner's record. */
export type PreparedRun = Request & { testCaseId: string; deviceKey: string };
