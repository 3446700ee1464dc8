import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';

declare global {
  interface Window {
    /** Placed before any page script runs; absent when the page is opened outside the desktop host. */
    readonly desktopBridge?: DesktopBridge;
  }
}

export function getDesktopBridge(): DesktopBridge | undefined {
  return window.desktopBridge;
}
