import type { IpcRenderer } from 'electron';

/** Builds the object of a consent window: it reads what is asked for and sends one decision. */
export function createConsentBridge(ipc: Pick<IpcRenderer, 'invoke'>, channel: string) {
  return {
    read: () => ipc.invoke(`${channel}:read`),
    decide: (decision: unknown) => ipc.invoke(`${channel}:decide`, decision),
  };
}
