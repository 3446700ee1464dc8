import { dialog } from 'electron';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { product } from '../../../shared/product.ts';
import type { LocalizedText } from './localized-text.ts';
import type { MainWindow } from './main-window.ts';

/** What a user has to do again, or will miss, without a file. Whoever loses the session sees that he is signed out. */
const losses: readonly (readonly [file: RegExp, loss: MessageKey])[] = [
  [/^agent-/, 'desktopNative.lostAgent'],
  [/^web-(run-state|qa-credentials)/, 'desktopNative.lostWebLogins'],
  [/^web-local-approvals/, 'desktopNative.lostWebApprovals'],
  [/^ios-signing/, 'desktopNative.lostIosSigning'],
  [/^mobile-qa-secrets/, 'desktopNative.lostMobileSecrets'],
  [/^android-helper-baselines/, 'desktopNative.lostAndroidHelpers'],
  [/^discovery-/, 'desktopNative.lostExploration'],
  [/\.sqlite$/, 'desktopNative.lostResults'],
];

type LostDataNoticeOptions = { mainWindow: Pick<MainWindow, 'window'>; localizedText: LocalizedText };

/** Tells the user what he has lost with files that nobody can understand any more, all of it in one message. */
export class LostDataNotice {
  readonly #options: LostDataNoticeOptions;
  readonly #untold = new Set<MessageKey>();
  #isOpen = false;

  constructor(options: LostDataNoticeOptions) {
    this.#options = options;
  }

  add(fileName: string): void {
    const [, loss] = losses.find(([file]) => file.test(fileName)) ?? [];
    if (!loss) return;
    this.#untold.add(loss);
    // Files that were damaged together are found one after the other.
    setTimeout(() => void this.show(), 1000).unref();
  }

  /** Shows what is still untold, unless the window is hidden: then its next showing does. */
  async show(): Promise<void> {
    const { localizedText: text, mainWindow } = this.#options;
    const { window } = mainWindow;
    if (this.#isOpen || this.#untold.size === 0 || !window?.isVisible()) return;
    const lost = [...this.#untold].map((loss) => `• ${text(loss)}`);
    this.#untold.clear();
    this.#isOpen = true;
    try {
      await dialog.showMessageBox(window, {
        type: 'warning',
        title: product.name,
        message: text('desktopNative.lostTitle'),
        detail: [text('desktopNative.lostHelp'), ...lost].join('\n'),
        buttons: [text('modal.error.action')],
        noLink: true,
      });
    } finally {
      this.#isOpen = false;
    }
    await this.show();
  }
}
