import type { z } from 'zod';
import { WebLocalApproval } from '../../../shared/contracts/web-runs/web-local-approvals.ts';

/** Addresses of the local network that a run may reach under an origin. */
export const LocalApproval = WebLocalApproval.omit({ approvedAt: true });
export type LocalApproval = z.infer<typeof LocalApproval>;
