import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { DesktopServices } from '../services/desktop-services.ts';
import type { Handlers } from './handler.ts';

type InspectorHandlersOptions = { activity: HostActivity; desktopServices: DesktopServices };

export function createInspectorHandlers({
  activity,
  desktopServices,
}: InspectorHandlersOptions): Handlers<'inspector' | 'design-capture'> {
  /** Refuses a request during a login or a quit. */
  function unlessBusy<Request, Result>(operation: (request: Request) => Promise<Result>) {
    return (request: Request): Promise<Result> => {
      if (activity.isBusy) throw new Error('INSPECTOR_UNAVAILABLE');
      return operation(request);
    };
  }

  return {
    'inspector:open': unlessBusy(desktopServices.openInspector),
    'inspector:validate-target': unlessBusy(desktopServices.validateInspectorTarget),
    'inspector:save': unlessBusy(desktopServices.saveInspectorScenario),
    'inspector:register-mapping': unlessBusy(desktopServices.registerInspectorMapping),
    'inspector:capture-screen': unlessBusy(desktopServices.captureInspector),
    'inspector:close': (request) => desktopServices.closeInspector(request),

    'design-capture:start': (request) =>
      activity.isBusy
        ? { success: false, code: 'SESSION_CHANGED' }
        : desktopServices.startDesignCapture(request),
    'design-capture:frame': (request) => desktopServices.readDesignCaptureFrame(request),
    'design-capture:snapshot': (request) => desktopServices.snapshotDesignCapture(request),
    'design-capture:stop': (request) => desktopServices.stopDesignCapture(request),
  };
}
