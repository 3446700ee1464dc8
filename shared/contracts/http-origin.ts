import { z } from 'zod';

function isHttpOrigin(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { protocol, origin } = new URL(text);
  return (protocol === 'https:' || protocol === 'http:') && origin === text;
}

/** The address of a server, written exactly as its origin: no default port and no trailing slash. */
export const HttpOrigin = z
  .string()
  .max(2048)
  .refine(isHttpOrigin, 'Expected an HTTP(S) origin without credentials, path or query');
