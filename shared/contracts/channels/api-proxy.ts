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
  headers: Partial<Record<'content-type' | 'content-length' | 'content-disposition' | 'date', string>>;
};
