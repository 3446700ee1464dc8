import { z } from 'zod';

export const ApiMethod = z.enum(['GET', 'POST', 'PUT', 'PATCH', 'DELETE']);
export type ApiMethod = z.infer<typeof ApiMethod>;

/** A page's request to the service, which the main process checks, signs and sends. */
export type ApiProxyRequest = {
  path: string;
  method?: ApiMethod;
  body?: unknown;
  responseType?: 'json' | 'arraybuffer';
  /** 16 to 100 letters, digits, `_` and `-`; names the request in cancellations and progress events. */
  requestId?: string;
};

export type ApiProxyReply = {
  status: number;
  data: unknown;
  headers: Partial<Record<'content-type' | 'content-length' | 'content-disposition', string>>;
};

export type ImageUploadReply = { status: number; data: unknown };

export const ImageUploadRequest = z
  .strictObject({
    bytes: z.instanceof(Uint8Array).refine((bytes) => bytes.length >= 1 && bytes.length <= 10_485_760),
    contentType: z.enum(['image/png', 'image/jpeg', 'image/gif', 'image/webp']),
    idempotencyKey: z.string().regex(/^[0-9a-fA-F-]{36}$/),
    projectId: z
      .string()
      .regex(/^[A-Za-z0-9_-]{1,200}$/)
      .optional(),
    purpose: z.literal('design').optional(),
  })
  .refine((request) => request.purpose === undefined || request.projectId !== undefined);
export type ImageUploadRequest = z.infer<typeof ImageUploadRequest>;
