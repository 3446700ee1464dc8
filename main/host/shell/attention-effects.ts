import { app, Notification, nativeImage, shell } from 'electron';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import { badgeSize, drawAttentionBadge } from '../attention/attention-badge.ts';
import { pendingQuestion } from '../attention/discovery-attention-notifier.ts';
import type { LocalizedText } from './localized-text.ts';
import type { MainWindow } from './main-window.ts';

type AttentionEffectsOptions = {
  mainWindow: MainWindow;
  localizedText: LocalizedText;
  discoveryController: Pick<DiscoveryController, 'getState'>;
};

/** Shows that the user is waited for: a badge, a flashing window and a notification. */
export function createAttentionEffects({
  mainWindow,
  localizedText,
  discoveryController,
}: AttentionEffectsOptions) {
  const badge = nativeImage.createFromBitmap(drawAttentionBadge(), { width: badgeSize, height: badgeSize });
  let shown: Notification | undefined;

  function closeNotification(): void {
    shown?.close();
    shown = undefined;
  }

  function openQuestion(): void {
    mainWindow.bringForward();
    try {
      const state = discoveryController.getState();
      if (pendingQuestion(state) && state.projectId) mainWindow.send('discovery:attention', state.projectId);
    } catch {
      // The window is there, and its page says what is wrong with the exploration.
    }
  }

  return {
    prepare(): void {
      // macOS asks the user at the first look.
      Notification.isSupported();
    },

    badge(on: boolean): void {
      if (!on) closeNotification();
      const { window } = mainWindow;
      if (process.platform === 'win32') {
        window?.setOverlayIcon(on ? badge : null, on ? localizedText('appDiscovery.input.title') : '');
      } else {
        app.setBadgeCount(on ? 1 : 0);
      }
      window?.flashFrame(on);
    },

    notify(): void {
      shell.beep();
      if (!Notification.isSupported()) return;
      closeNotification();
      const notification = new Notification({
        title: localizedText('appDiscovery.input.title'),
        body: localizedText('appDiscovery.input.notification'),
        silent: true,
      });
      notification.on('click', openQuestion);
      notification.on('close', () => {
        if (shown === notification) shown = undefined;
      });
      notification.show();
      shown = notification;
    },
  };
}
