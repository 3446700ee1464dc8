import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import { absentBridge } from './absent-bridge.ts';

declare global {
  interface Window {
    /** Placed before any page script runs; absent when the page is opened outside the desktop host. */
    readonly desktopBridge?: DesktopBridge;
  }
}

/** The page's one way to the main process. Outside the desktop host its calls end as `absentBridge` says. */
export const getDesktopBridge = (): DesktopBridge => window.desktopBridge ?? absentBridge;

/** Outside the desktop host nobody can sign in, so the screens behind the login gate need not ask. */
export const hasDesktopBridge = (): boolean => window.desktopBridge !== undefined;
