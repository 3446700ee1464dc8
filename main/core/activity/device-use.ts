/** What holds a device on this computer; two holders at once would disturb each other's app. */
type DeviceHolder = 'maintenance' | 'capture' | 'discovery' | 'worker' | 'phoneTest' | 'stoppingWorker';

/**
 * Which holders refuse a purpose. The rows differ on purpose: the worker's loop checks its own state, a web project
 * needs no device and only shares the agent, and the clean-up of helper apps holds a device itself while it asks for `automationIdle`.
 */
const refusedBy = {
  exclusiveUse: ['maintenance', 'capture', 'discovery', 'worker', 'stoppingWorker'],
  worker: ['maintenance', 'capture', 'discovery'],
  discovery: ['maintenance', 'capture', 'worker', 'stoppingWorker'],
  webProject: ['capture', 'discovery', 'phoneTest'],
  automationIdle: ['capture', 'discovery', 'worker', 'stoppingWorker'],
} as const satisfies Record<string, readonly DeviceHolder[]>;

type DeviceUseOptions = {
  isDiscoveryBusy: () => boolean;
  workerStatus: () => string;
};

/** Decides who may use a device. Asking and taking happen in one step, so two requests never both get it. */
export class DeviceUse {
  readonly #options: DeviceUseOptions;
  #captureHolds = false;
  #maintenanceHolds = false;

  constructor(options: DeviceUseOptions) {
    this.#options = options;
  }

  get isCapturing(): boolean {
    return this.#captureHolds;
  }

  isRefused(purpose: keyof typeof refusedBy): boolean {
    return refusedBy[purpose].some((holder) => this.#holds(holder));
  }

  /** Takes the device for a capture that lasts until `releaseCapture`. */
  acquireCapture(): boolean {
    if (this.isRefused('exclusiveUse')) return false;
    this.#captureHolds = true;
    return true;
  }

  releaseCapture(): void {
    this.#captureHolds = false;
  }

  async whileCapturing<Result>(work: () => Promise<Result>): Promise<Result> {
    if (!this.acquireCapture()) throw new Error('INSPECTOR_BUSY');
    try {
      return await work();
    } finally {
      this.releaseCapture();
    }
  }

  async whileMaintaining<Result>(work: () => Promise<Result>): Promise<Result> {
    if (this.isRefused('exclusiveUse')) throw new Error('BUSY');
    this.#maintenanceHolds = true;
    try {
      return await work();
    } finally {
      this.#maintenanceHolds = false;
    }
  }

  #holds(holder: DeviceHolder): boolean {
    const status = this.#options.workerStatus();
    switch (holder) {
      case 'maintenance':
        return this.#maintenanceHolds;
      case 'capture':
        return this.#captureHolds;
      case 'discovery':
        return this.#options.isDiscoveryBusy();
      case 'worker':
        return status === 'polling' || status === 'running';
      case 'phoneTest':
        return status === 'running';
      case 'stoppingWorker':
        return status === 'stopping';
    }
  }
}
