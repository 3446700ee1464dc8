import { type QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { cleanup, renderHook } from '@testing-library/react';
import type { PropsWithChildren } from 'react';
import { onTestFinished } from 'vitest';
import type { ApiProxyReply, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { configureApiClient } from '../transport/api-client.ts';
import { desktopBridgeAdapter } from '../transport/desktop-bridge-adapter.ts';
import type { DesktopScope } from '../transport/desktop-scope.ts';
import { createSessionQueryClient, retireQueryClient } from './session-query-client.ts';
import { DesktopScopeContext } from './use-desktop-scope.ts';

type Host = {
  origin: string;
  token: string;
  /** The gateway's own check, so that a test finds a path which the main process would refuse. */
  check: (request: ApiProxyRequest, origin: string) => unknown;
};

/** Connects a test's page to a service, as the main process does in the application. */
export function connectPage({ origin, token, check }: Host): void {
  const requestApi = async (request: ApiProxyRequest): Promise<ApiProxyReply> => {
    check(request, origin);
    const response = await fetch(origin + request.path, {
      method: request.method,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: request.body === undefined ? undefined : JSON.stringify(request.body),
    });
    return { status: response.status, data: await response.json(), headers: {} };
  };
  Object.assign(window, { desktopBridge: { requestApi, cancelApiRequest: async () => {} } });
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: () => {} });
}

const somebody: DesktopScope = { serverUrl: 'https://qa.example', userId: 'u1' };

type SessionProps = PropsWithChildren<{ client: QueryClient; scope?: DesktopScope | undefined }>;

/** What screens find around them while somebody is signed in. */
export const PageSession = ({ client, scope = somebody, children }: SessionProps) => (
  <DesktopScopeContext value={scope}>
    <QueryClientProvider client={client}>{children}</QueryClientProvider>
  </DesktopScopeContext>
);

/** One signed-in session's query cache and the hooks that live in it, until the test ends. */
export function openSession(scope?: DesktopScope) {
  const client = createSessionQueryClient();
  onTestFinished(() => {
    cleanup();
    retireQueryClient(client);
  });
  const wrapper = ({ children }: PropsWithChildren) => (
    <PageSession client={client} scope={scope}>
      {children}
    </PageSession>
  );
  return {
    client,
    use: <Result,>(hook: () => Result) => renderHook(hook, { wrapper }).result,
  };
}

/** A project with nothing in it, as the registration form sends it. */
export const emptyProject = () => ({
  title: 'Tickets',
  description: '',
  webUrl: null,
  androidPackage: null,
  iosBundleId: null,
  idempotencyKey: crypto.randomUUID(),
});
