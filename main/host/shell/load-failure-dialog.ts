import { type BrowserWindow, dialog } from 'electron';
import { product } from '../../../shared/product.ts';
import type { LocalizedText } from './localized-text.ts';

/** Asks what to do about a page that does not load, in a message box over its window. */
export async function askAfterLoadFailure(
  window: BrowserWindow,
  localizedText: LocalizedText,
): Promise<'retry' | 'quit'> {
  const { response } = await dialog.showMessageBox(window, {
    type: 'error',
    title: product.name,
    message: localizedText('desktopNative.loadError'),
    detail: localizedText('desktopNative.loadErrorHelp'),
    buttons: [localizedText('desktopNative.retry'), localizedText('desktopNative.quit')],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  });
  return response === 0 ? 'retry' : 'quit';
}
