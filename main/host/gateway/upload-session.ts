import { isIP } from 'node:net';
import { z } from 'zod';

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
  expiresAt: z.string().refine((time) => Date.parse(time) > Date.now()),
});
export type PendingUpload = z.infer<typeof PendingUpload>;

/** A file leaves for an object store on the internet, never for a machine of the local network. */
function isPublicStorageAddress(text: string): boolean {
  const url = URL.parse(text);
  if (url?.protocol !== 'https:' || url.username || url.password || url.hash) return false;
  // With a dot at its end a name means the same host.
  const hostname = url.hostname.replace(/\.$/, '');
  return (
    isIP(hostname.replace(/^\[|\]$/g, '')) === 0 &&
    hostname.includes('.') &&
    !/\.(localhost|local|internal)$/i.test(hostname)
  );
}
