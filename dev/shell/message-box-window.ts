/*
 * Draws a message box as an HTML page in a small window and waits for one number. A click on a
 * button, the closing of the window and the abort signal all settle the same promise. The first of
 * them counts, and the window is closed after it.
 */
import type { MessageBoxOptions } from 'electron';
import { resume } from './browser.ts';
import { openWindow } from './system-window.ts';

/** Shows a message box to a person and answers the button's number; closing the window is the cancel button. */
export async function showMessageBoxWindow(box: MessageBoxOptions): Promise<number> {
  const answer = Promise.withResolvers<number>();
  // Without a `cancelId` this answers 0, the first button.
  const cancelled = () => answer.resolve(box.cancelId ?? 0);
  const window = await openWindow({ width: 460, height: 260, x: 200, y: 200 }, cancelled);
  const { session } = window.page;
  // The page hands over its index as a string, such as '1', which becomes the number 1 here.
  session.on('Runtime.bindingCalled', ({ payload }) => answer.resolve(Number(payload)));
  void window.page.closed.then(cancelled);
  box.signal?.addEventListener('abort', cancelled);
  void session.send('Runtime.enable');
  void session.send('Runtime.addBinding', { name: 'answer' });
  void session.send('Page.enable');
  await resume(window.page);
  // Unencoded, the # in an escaped character such as &#38; would begin the URL's fragment and cut
  // the page short.
  const url = `data:text/html;charset=utf-8,${encodeURIComponent(page(box))}`;
  await session.send('Page.navigate', { url });
  // A person may have closed it already.
  return answer.promise.finally(() => void window.close());
}

function page({
  title = '',
  message,
  detail = '',
  buttons = ['OK'],
  defaultId = 0,
}: MessageBoxOptions): string {
  const choices = buttons.map(
    (label, index) =>
      `<button onclick="answer('${index}')" ${index === defaultId ? 'autofocus' : ''}>${text(label)}</button>`,
  );
  return `<!doctype html><title>${text(title)}</title><style>
    :root { color-scheme: light dark; font: 14px/1.5 system-ui, sans-serif }
    body { margin: 24px } b { font-size: 16px } p { white-space: pre-line } footer { display: flex; gap: 8px; justify-content: end }
  </style><b>${text(message)}</b><p>${text(detail)}</p><footer>${choices.join('')}</footer>`;
}

function text(value: string): string {
  return value.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}
