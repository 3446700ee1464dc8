import { z } from 'zod';
import { HttpOrigin } from '../../../shared/contracts/http-origin.ts';

/** Addresses of the local network that a run may reach under an origin. */
export const LocalApproval = z.strictObject({
  origin: HttpOrigin,
  addresses: z
    .array(z.union([z.ipv4(), z.ipv6()]))
    .min(1)
    .max(20),
});
export type LocalApproval = z.infer<typeof LocalApproval>;
