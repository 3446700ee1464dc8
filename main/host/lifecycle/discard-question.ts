import { product } from '../../../shared/product.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { AskOverMainWindow } from '../../core/consent/ask-over-main-window.ts';
import type { LocalizedText } from '../shell/localized-text.ts';

type DiscardQuestionOptions = {
  activity: HostActivity;
  localizedText: LocalizedText;
  askOverMainWindow: AskOverMainWindow;
  /** Without a window nobody could answer. */
  showMainWindow: () => void;
};

/** Asks before open work is lost with the application: once, however often somebody wants to end it meanwhile. */
export class DiscardQuestion {
  readonly #options: DiscardQuestionOptions;
  #standing: { answer: Promise<boolean>; end: AbortController } | undefined;

  constructor(options: DiscardQuestionOptions) {
    this.#options = options;
  }

  /** Whether the application may end. */
  async mayDiscard(): Promise<boolean> {
    const { activity, showMainWindow } = this.#options;
    if (!activity.hasOpenWork || activity.isQuitting) return true;
    showMainWindow();
    this.#standing ??= this.#ask();
    return this.#standing.answer;
  }

  /** Closes the question once the application ends whatever the answer would be. */
  takeBack(): void {
    this.#standing?.end.abort();
  }

  #ask() {
    const { askOverMainWindow, localizedText: text } = this.#options;
    const end = new AbortController();
    const question = askOverMainWindow({
      title: product.name,
      message: text('desktopWorkspace.unsavedTitle'),
      detail: text('desktopWorkspace.unsavedMessage'),
      refuse: text('common.cancel'),
      accept: text('desktopWorkspace.discard'),
      signal: end.signal,
    });
    const answer = question.finally(() => {
      this.#standing = undefined;
    });
    return { answer, end };
  }
}
