/*
 * Passes on the page's requests about its session, the server and the API. Whatever changes the
 * session goes through `sessionChanges`, while reading it, calling the API and uploading go
 * straight to `auth`. An API request has steps of its own: its progress is sent to the page while
 * it runs.
 */
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import type { SessionChanges } from '../lifecycle/session-changes.ts';
import type { ExportDownload } from '../windows/export-download.ts';
import type { Handlers } from './handler.ts';

type AuthHandlersOptions = {
  auth: Pick<DesktopAuth, 'getSession' | 'getServerUrl' | 'requestApi' | 'cancelApiRequest' | 'uploadFile'>;
  sessionChanges: SessionChanges;
  exportDownload: ExportDownload;
};

export function createAuthHandlers({
  auth,
  sessionChanges,
  exportDownload,
}: AuthHandlersOptions): Handlers<'auth'> {
  return {
    'auth:get-session': () => auth.getSession(),
    'auth:get-server-url': () => auth.getServerUrl(),
    'auth:set-server-url': (origin) => sessionChanges.changeServer(origin),
    'auth:start-login': () => sessionChanges.login(),
    'auth:cancel-login': () => sessionChanges.cancelLogin(),
    'auth:logout': () => sessionChanges.logout(),
    'auth:request-api': async (request, page) => {
      const reply = await auth.requestApi(request, (text) => {
        const { requestId } = request;
        // Without an id the page could not tell whose progress this is, and a closed page cannot
        // be sent anything. The text is then dropped, but the request goes on.
        if (requestId !== undefined && !page.isDestroyed()) page.send('auth:api-progress', requestId, text);
      });
      // Noted before the page has the reply and can act on it.
      exportDownload.noteReply(request, reply);
      return reply;
    },
    'auth:cancel-api': (requestId) => {
      if (typeof requestId === 'string') auth.cancelApiRequest(requestId);
    },
    'auth:upload-file': (upload) => auth.uploadFile(upload),
  };
}
