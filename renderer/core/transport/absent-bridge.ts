import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import { RequestFailure } from './request-failure.ts';

/** The call needs the main process, and this page has none. */
export class BridgeMissingError extends Error {
  override readonly name = 'BridgeMissingError';
}

const failWith = (message: string) => async (): Promise<never> => {
  throw new BridgeMissingError(message);
};
const fail = failWith('Desktop API bridge unavailable');
const failDesktop = failWith('DESKTOP_UNAVAILABLE');
const failDeviceWork = failWith('Desktop connection unavailable');
const failVirtualDevice = failWith('SDK_UNAVAILABLE');
const failDesignCapture = failWith('DESIGN_CAPTURE_UNAVAILABLE');
const failWebRun = failWith('WEB_NATIVE_UNAVAILABLE');
const refuseDiscovery = async () => ({ success: false, error: { code: 'PROTOCOL_UNSUPPORTED' } }) as const;
const neverCall = () => () => {};

const answers: Partial<DesktopBridge> = {
  platform: 'linux',
  getSession: async () => null,
  onSessionInvalidated: neverCall,
  onApiTextProgress: neverCall,
  onNavigate: neverCall,
  onEmergencyStopEnded: neverCall,
  onDiscoveryAttention: neverCall,
  downloadUpdate: failDesktop,
  installUpdate: failDesktop,
  closeInspector: failDesktop,
  uploadFile: async () => {
    const data = { messageKey: 'api.error.file.desktopRestartRequired' };
    throw new RequestFailure('Desktop upload bridge missing', { status: 503, data });
  },

  ensureProjectAgent: failDeviceWork,
  getAgentState: failDeviceWork,
  registerAgent: failDeviceWork,
  rotateAgent: failDeviceWork,
  disconnectAgent: failDeviceWork,
  startWorker: failDeviceWork,
  stopWorker: failDeviceWork,
  getWorkerState: failDeviceWork,
  getLocalOutboxSummary: failWith('LOCAL_OUTBOX_UNAVAILABLE'),
  requestAutomationConsent: failDeviceWork,
  getDiagnostics: failWith('UNAVAILABLE'),
  getDeviceSessionStates: async () => [],
  listVirtualDevices: async () => ({ devices: [], unavailable: [] }),
  startVirtualDevice: failVirtualDevice,
  openVirtualDeviceSetup: failVirtualDevice,
  startDesignCapture: failDesignCapture,
  readDesignCaptureFrame: failDesignCapture,
  snapshotDesignCapture: failDesignCapture,
  stopDesignCapture: failDesignCapture,

  getDiscoveryCapabilities: async () => ({ protocolVersion: 0, contractVersions: [], platforms: [] }),
  getDiscoveryState: refuseDiscovery,
  getDiscoveryPreview: refuseDiscovery,
  startDiscovery: refuseDiscovery,
  cancelDiscovery: refuseDiscovery,
  answerDiscovery: refuseDiscovery,
  resumeDiscoveryWaiting: refuseDiscovery,
  resumeDiscoveryExploration: refuseDiscovery,
  resumeDiscoveryAssets: refuseDiscovery,

  getWebRunState: failWebRun,
  stopWebRun: failWebRun,
  recoverWebRun: failWebRun,
};

/**
 * Stands in for the main process when the page was opened outside the desktop host. Methods that `answers` doesn't
 * list fail too.
 */
export const absentBridge = new Proxy(answers as DesktopBridge, {
  get: (listed, method) => Reflect.get(listed, method) ?? fail,
});
