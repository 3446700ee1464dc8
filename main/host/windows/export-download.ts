import type { ApiProxyReply, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { isDeliveryAddress } from '../../../shared/contracts/delivery-address.ts';

const exportRoute = /^\/api\/projects\/[A-Za-z0-9_-]+\/export\?/;

/**
 * Remembers where the last project export can be fetched. The page follows that address through a link,
 * which would replace the page; it is the one navigation that becomes a download.
 */
export class ExportDownload {
  #address: string | undefined;

  noteReply(request: ApiProxyRequest, reply: ApiProxyReply): void {
    if ((request.method ?? 'GET') !== 'GET' || !exportRoute.test(request.path) || reply.status !== 200)
      return;
    const { url } = (reply.data as { data?: { url?: unknown } } | null)?.data ?? {};
    this.#address = typeof url === 'string' && URL.canParse(url) ? new URL(url).href : undefined;
  }

  isAt(address: string): boolean {
    return address === this.#address && isDeliveryAddress(address);
  }
}
