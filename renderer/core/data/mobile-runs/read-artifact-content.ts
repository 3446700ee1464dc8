import { type AxiosInstance, isAxiosError } from 'axios';

const maxErrorBytes = 8192;

/** Downloads a file that an attempt left behind. */
export async function readArtifactContent(
  client: AxiosInstance,
  artifactId: string,
  signal: AbortSignal,
): Promise<Blob> {
  try {
    const { data, headers } = await client.get<BlobPart>(
      `/mobile-automation/artifacts/${encodeURIComponent(artifactId)}/download`,
      { params: { delivery: 'body' }, responseType: 'arraybuffer', timeout: 60_000, signal },
    );
    return new Blob([data], { type: String(headers['content-type'] ?? 'application/octet-stream') });
  } catch (error) {
    if (isAxiosError(error) && error.response) error.response.data = readRefusal(error.response.data);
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
