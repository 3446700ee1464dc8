/**
 * The reply itself, unless something on the way refuses, such as a company's gateway while the VPN is away. The service
 * refuses in JSON and the object store in XML; a page says as little about anybody's rights as a broken connection, and
 * fails like one.
 */
export function ownReply(response: Response): Response {
  const { status, headers, body } = response;
  const isRefusal = status === 401 || status === 403;
  if (!isRefusal || !/\/(xhtml|html)\b/i.test(headers.get('content-type') ?? '')) return response;
  body?.cancel().catch(() => {});
  throw new TypeError(`A gateway answered ${status}`, { cause: status });
}
