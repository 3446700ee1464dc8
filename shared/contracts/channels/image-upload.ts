import { z } from 'zod';
import { ScopeId } from '../primitives.ts';

/** The service takes no larger image. */
export const MAX_IMAGE_BYTES = 10 * 1024 * 1024;

export const ImageUploadRequest = z
  .strictObject({
    bytes: z.instanceof(Uint8Array).refine((bytes) => bytes.length >= 1 && bytes.length <= MAX_IMAGE_BYTES),
    contentType: z.enum(['image/png', 'image/jpeg', 'image/gif', 'image/webp']),
    idempotencyKey: z.string().regex(/^[0-9a-fA-F-]{36}$/),
    projectId: ScopeId.optional(),
    purpose: z.literal('design').optional(),
  })
  .refine((request) => request.purpose === undefined || request.projectId !== undefined);
export type ImageUploadRequest = z.infer<typeof ImageUploadRequest>;

export type ImageUploadReply = { status: number; data: unknown };
