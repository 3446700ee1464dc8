import { app, dialog } from 'electron';
import { product } from '../../../shared/product.ts';
import { createLocalizedText } from './localized-text.ts';

/**
 * Says that the application could not start, and ends it. A process that goes on without a window would hold the
 * single-instance lock, so that no later start shows anything either.
 */
export async function endFailedStart(cause: unknown): Promise<void> {
  console.error(cause);
  try {
    await app.whenReady();
    const text = createLocalizedText(() => app.getLocale());
    await dialog.showMessageBox({
      type: 'error',
      title: product.name,
      message: text('desktopNative.startError'),
      detail: `${text('desktopNative.startErrorHelp')}\n\n${cause}`,
      buttons: [text('desktopNative.quit')],
      noLink: true,
    });
  } finally {
    app.exit(1);
  }
}
