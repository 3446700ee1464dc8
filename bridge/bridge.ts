import { contextBridge, ipcRenderer } from 'electron';
import { createConsentBridge } from './create-consent-bridge.ts';
import { createDesktopBridge } from './create-desktop-bridge.ts';

// A window's start switch decides which single object its page sees, so a consent page never holds desktopBridge.
if (process.argv.includes('--vostrel-automation-consent')) {
  contextBridge.exposeInMainWorld(
    'automationConsent',
    createConsentBridge(ipcRenderer, 'automation-consent'),
  );
} else if (process.argv.includes('--vostrel-web-local-consent')) {
  contextBridge.exposeInMainWorld('webLocalConsent', createConsentBridge(ipcRenderer, 'web-local-consent'));
} else {
  contextBridge.exposeInMainWorld('desktopBridge', createDesktopBridge(ipcRenderer, process.platform));
}
