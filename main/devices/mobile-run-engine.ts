import type {
  CaptureInspectorScreen,
  InspectorSessions,
  JobWorker,
  ReadLocalOutboxSummary,
} from '../host/ports/worker-ports.ts';

/*
 * Stands where this build has no engine for mobile tests. Nothing of it runs, so whoever stops it or looks at it is told the
 * truth; whoever wants work done is refused, with the code that pages know for it.
 */

function refuse(code: string) {
  return async (): Promise<never> => {
    throw new Error(code);
  };
}

const nothing = () => {};

const jobWorker: JobWorker = {
  getState: () => ({ status: 'stopped' }),
  start: () => {
    throw new Error('WORKER_UNAVAILABLE');
  },
  pause: nothing,
  stop: async () => ({ hadExecution: false, stopped: true }),
};

const readLocalOutboxSummary: ReadLocalOutboxSummary = async ({ userId, serverUrl }) => ({
  status: 'unavailable',
  scope: { userId, serverUrl },
});

const inspectorSessions: InspectorSessions = {
  open: refuse('INSPECTOR_UNAVAILABLE'),
  validate: refuse('INSPECTOR_UNAVAILABLE'),
  save: refuse('INSPECTOR_UNAVAILABLE'),
  registerMapping: refuse('INSPECTOR_UNAVAILABLE'),
  close: async () => {},
};

const captureInspectorScreen: CaptureInspectorScreen = refuse('INSPECTOR_UNAVAILABLE');

/** Runs mobile tests and captures screens of the devices that they run on. */
export function createMobileRunEngine() {
  return {
    jobWorker,
    readLocalOutboxSummary,
    inspectorSessions,
    captureInspectorScreen,
  };
}
