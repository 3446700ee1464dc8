import type { JobWorker, ReadLocalOutboxSummary } from '../host/ports/worker-ports.ts';
import { type CreateInspectorOptions, createInspector } from './inspector/create-inspector.ts';

/*
 * Stands where this build has no engine for mobile tests. Nothing of it runs, so whoever stops it or looks at it is told the
 * truth; whoever wants work done is refused, with the code that pages know for it.
 */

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

type MobileRunEngineOptions = CreateInspectorOptions;

/** Runs mobile tests and captures screens of the devices that they run on. */
export function createMobileRunEngine(options: MobileRunEngineOptions) {
  return {
    jobWorker,
    readLocalOutboxSummary,
    ...createInspector(options),
  };
}
