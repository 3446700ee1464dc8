import type { SendRequest } from '../../transport/api-request.ts';
import { RequestFailure } from '../../transport/request-failure.ts';

const maxErrorBytes = 8192;

/** Downloads a file that an attempt left behind. */
export async function readArtifactContent(
  client: SendRequest,
  artifactId: string,
  signal: AbortSignal,
): Promise<Blob> {
  try {
    const { data, headers } = await client({
      method: 'GET',
      path: `/mobile-automation/artifacts/${encodeURIComponent(artifactId)}/download`,
      query: { delivery: 'body' },
      responseType: 'arraybuffer',
      signal,
    });
    return new Blob([data as BlobPart], { type: headers['content-type'] ?? 'application/octet-stream' });
  } catch (error) {
    if (error instanceof RequestFailure) error.data = readRefusal(error.data);
    throw error;
  }
}

/** A refusal may come as bytes too; what it says is needed to explain it. */
function readRefusal(body: unknown): unknown {
  const isBytes = body instanceof ArrayBuffer || ArrayBuffer.isView(body);
  if (!isBytes || body.byteLength > maxErrorBytes) return body;
  try {
    return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(body));
  } catch {
    return body;
  }
}
