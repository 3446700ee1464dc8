import type { ReactNode } from 'react';
import { vi } from 'vitest';
import type { ApiProxyReply, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { PageSession } from '../../core/session/page-session.fixture.tsx';
import { createSessionQueryClient } from '../../core/session/session-query-client.ts';
import { configureApiClient } from '../../core/transport/api-client.ts';
import { desktopBridgeAdapter } from '../../core/transport/desktop-bridge-adapter.ts';

/** What the service may answer instead of data: a refusal, or a reply that gets lost. */
export const refused = (status: number) => ({ status, messageKey: 'api.error.default' });
export const lost = Symbol('lost reply');

type Answers = Record<string, (body: unknown) => unknown>;

/** Stands for the main process and the service behind it; a route is named as `GET /api/projects/p1`, or
 * `GET /api/projects/p1?page` where that parameter is given. */
export function serve(answers: Answers, bridge: object = {}) {
  const requests: { route: string; body: unknown }[] = [];
  const requestApi = async ({ method = 'GET', path, body }: ApiProxyRequest): Promise<ApiProxyReply> => {
    const [place, query = ''] = path.split('?');
    const route = `${method} ${place}`;
    requests.push({ route, body });
    const special = Object.keys(answers).find((name) => {
      const [named, parameter] = name.split('?');
      return named === route && parameter && query.includes(`${parameter}=`);
    });
    const answer = answers[special ?? route]?.(body) ?? refused(404);
    if (answer === lost) throw new Error('No reply');
    const refusal = answer as Partial<ReturnType<typeof refused>>;
    const headers = { 'content-type': 'application/json' };
    if (refusal.messageKey) return { status: refusal.status ?? 400, data: answer, headers };
    return { status: 200, data: { code: 200, data: answer }, headers };
  };
  vi.stubGlobal('desktopBridge', { requestApi, cancelApiRequest: async () => {}, ...bridge });
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: () => {} });
  return {
    bodiesOf: (route: string) => requests.filter((seen) => seen.route === route).map(({ body }) => body),
  };
}

/** Shows screens as the application does, all in one session. */
export function showInSession(content: ReactNode) {
  const client = createSessionQueryClient();
  const wrap = (children: ReactNode) => <PageSession client={client}>{children}</PageSession>;
  const shown = showWidgets(wrap(content));
  return { show: (next: ReactNode) => shown.rerender(wrap(next)), unmount: shown.unmount };
}
