import { z } from 'zod';
import { serviceNow } from '../../../shared/contracts/service-time.ts';
import { isPublicStorageAddress } from './object-store.ts';

/** The server's answer when it has the file already. */
export const StoredUpload = z.object({
  status: z.literal('READY'),
  file: z.looseObject({ key: z.string(), url: z.string() }),
});

/** Where and how the object store takes the file. */
export const PendingUpload = z.object({
  status: z.literal('PENDING'),
  uploadId: z.string().regex(/^[\w-]{1,200}$/),
  url: z.string().refine(isPublicStorageAddress),
  fields: z
    .record(z.string().max(200), z.string().max(32_000))
    .refine((fields) => Object.keys(fields).length <= 30)
    .refine((fields) => !Object.keys(fields).some((name) => name.toLowerCase() === 'file')),
  expiresAt: z.string().refine((time) => Date.parse(time) > serviceNow()),
});
export type PendingUpload = z.infer<typeof PendingUpload>;
