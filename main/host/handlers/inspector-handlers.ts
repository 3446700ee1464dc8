import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { DeviceServices } from '../services/device-services.ts';
import type { Handlers } from './handler.ts';

type InspectorHandlersOptions = { activity: HostActivity; deviceServices: DeviceServices };

export function createInspectorHandlers({
  activity,
  deviceServices,
}: InspectorHandlersOptions): Handlers<'inspector' | 'design-capture'> {
  /** Refuses a request during a login or a quit. */
  function unlessBusy<Request, Result>(operation: (request: Request) => Promise<Result>) {
    return (request: Request): Promise<Result> => {
      if (activity.isBusy) throw new Error('INSPECTOR_UNAVAILABLE');
      return operation(request);
    };
  }

  return {
    'inspector:open': unlessBusy(deviceServices.openInspector),
    'inspector:validate-target': unlessBusy(deviceServices.validateInspectorTarget),
    'inspector:save': unlessBusy(deviceServices.saveInspectorScenario),
    'inspector:register-mapping': unlessBusy(deviceServices.registerInspectorMapping),
    'inspector:capture-screen': unlessBusy(deviceServices.captureInspector),
    'inspector:close': (request) => deviceServices.closeInspector(request),

    'design-capture:start': (request) =>
      activity.isBusy
        ? { success: false, code: 'SESSION_CHANGED' }
        : deviceServices.startDesignCapture(request),
    'design-capture:frame': (request) => deviceServices.readDesignCaptureFrame(request),
    'design-capture:snapshot': (request) => deviceServices.snapshotDesignCapture(request),
    'design-capture:stop': (request) => deviceServices.stopDesignCapture(request),
  };
}
