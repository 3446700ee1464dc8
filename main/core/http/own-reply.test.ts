import { expect, test } from 'vitest';
import { ownReply } from './own-reply.ts';

test.each([
  ['the service', 401, 'application/json; charset=utf-8', true],
  ['the object store', 403, 'application/xml', true],
  ['somebody who gives no type', 401, undefined, true],
  ['a gateway', 403, 'text/html; charset=utf-8', false],
  ['a gateway that is strict about its pages', 401, 'application/xhtml+xml', false],
  ['a route that is gone', 404, 'text/html', true],
])('a refusal of %s', (_who, status, type, isOwn) => {
  const response = new Response(null, { status, ...(type && { headers: { 'content-type': type } }) });
  const read = () => ownReply(response);
  if (isOwn) expect(read()).toBe(response);
  else expect(read).toThrow(TypeError);
});
