/*
 * Answers the page's requests to inspect a device's screen and to capture designs from it. What
 * would begin or change something is refused while `activity` is busy, by an error for the
 * inspector and by a `SESSION_CHANGED` answer for a design capture. Closing and stopping are not
 * refused, so an open session can still be ended during a login.
 */
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import type { DesignCaptureService } from '../../devices/design-capture/design-capture-service.ts';
import type { createInspector } from '../../devices/inspector/create-inspector.ts';
import type { Handlers } from './handler.ts';

type InspectorHandlersOptions = ReturnType<typeof createInspector> & {
  activity: HostActivity;
  auth: Pick<DesktopAuth, 'requestApi'>;
  designCapture: DesignCaptureService;
};

export function createInspectorHandlers({
  activity,
  auth,
  captureInspector,
  closeInspector,
  designCapture,
  inspectorSessions,
}: InspectorHandlersOptions): Handlers<'inspector' | 'design-capture'> {
  /** Refuses a request during a login or a quit. */
  function unlessBusy<Request, Result>(operation: (request: Request) => Promise<Result>) {
    // Wraps the operation instead of running it, so `isBusy` is read at each request and not once
    // when the handlers are made.
    return (request: Request): Promise<Result> => {
      if (activity.isBusy) throw new Error('INSPECTOR_UNAVAILABLE');
      return operation(request);
    };
  }
  // Handed to `inspectorSessions.save` as a function, so the session decides what to send while
  // the request goes out through `auth`.
  const saveScenario = (body: unknown) =>
    auth.requestApi({ path: '/api/mobile-automation/scenarios', method: 'POST', body });

  return {
    'inspector:open': unlessBusy((request) => inspectorSessions.open(request)),
    'inspector:validate-target': unlessBusy((target) => inspectorSessions.validate(target)),
    'inspector:save': unlessBusy((request) => inspectorSessions.save(request, saveScenario)),
    'inspector:register-mapping': unlessBusy((request) => inspectorSessions.registerMapping(request)),
    'inspector:capture-screen': unlessBusy(captureInspector),
    'inspector:close': closeInspector,

    'design-capture:start': (request) =>
      activity.isBusy ? { success: false, code: 'SESSION_CHANGED' } : designCapture.start(request),
    'design-capture:frame': (request) => designCapture.readFrame(request),
    'design-capture:snapshot': (request) => designCapture.snapshot(request),
    'design-capture:stop': (session) => designCapture.stop(session),
  };
}
