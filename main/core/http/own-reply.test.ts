import { expect, test } from 'vitest';
import { ownReply } from './own-reply.ts';

test.each([
  ['the service', 401, 'application/json; charset=utf-8', true],
  ['the service, by the standard form', 403, 'application/problem+json', true],
  ['the object store', 403, 'application/xml', true],
  ['a gateway with a page', 403, 'text/html', false],
  ['a gateway with a page of XML', 401, 'application/xhtml+xml', false],
  ['a gateway with a few words', 403, 'text/plain', false],
  ['a gateway without a word', 403, undefined, false],
  ['a proxy that wants a password', 407, 'application/json', false],
  ['a route that is gone', 404, 'text/html', true],
])('a refusal of %s', (_who, status, type, isOwn) => {
  const response = new Response(null, { status, ...(type && { headers: { 'content-type': type } }) });
  const read = () => ownReply(response);
  if (isOwn) expect(read()).toBe(response);
  else expect(read).toThrow(TypeError);
});
