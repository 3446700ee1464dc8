const refusals = [401, 403];

/**
 * The reply itself, unless something on the way refuses, such as a company's gateway while the VPN is away. The service
 * and the object store refuse in JSON and XML; a page, plain text or nothing says as little about anybody's rights as a
 * broken connection, and fails like one.
 */
export function ownReply(response: Response): Response {
  const { status, headers, body } = response;
  const isData = /\/(xml|(.+\+)?json)\b/i.test(headers.get('content-type') ?? '');
  // Only a proxy asks for its own password.
  const isForeign = status === 407 || (refusals.includes(status) && !isData);
  if (!isForeign) return response;
  body?.cancel().catch(() => {});
  throw new TypeError(`A gateway answered ${status}`, { cause: status });
}
