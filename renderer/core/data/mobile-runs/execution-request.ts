import { z } from 'zod';

/** What has to be chosen before a run can be queued. */
export const desktopExecutionRequestSchema = z.object({
  projectId: z.string().min(1),
  testCaseId: z.string().min(1),
  appId: z.string().min(1),
  versionId: z.string().min(1),
  /** The device as the service names it. */
  deviceId: z.string().min(1),
  purpose: z.enum(['VALIDATION', 'REGRESSION']),
});
export type ExecutionRequest = z.infer<typeof desktopExecutionRequestSchema>;
