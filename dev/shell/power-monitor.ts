import { EventEmitter } from 'node:events';

/** Tells of the system's shutdown; the controls let it come. */
export const powerMonitor = new EventEmitter();
