import type { Dialog, MessageBoxOptions, MessageBoxReturnValue } from 'electron';
import { showMessageBoxWindow } from './message-box-window.ts';
import { options as shellOptions } from './options.ts';

type OpenBox = { options: MessageBoxOptions; answer: (button: number) => void };

/** Message boxes that wait for a test to answer them. */
export const openBoxes: OpenBox[] = [];

export const dialog = {
  async showMessageBox(...given: unknown[]): Promise<MessageBoxReturnValue> {
    const box = given.at(-1) as MessageBoxOptions;
    return { response: await ask(box), checkboxChecked: false };
  },
} satisfies Pick<Dialog, 'showMessageBox'>;

function ask(box: MessageBoxOptions): Promise<number> | number {
  if (shellOptions.presence === 'window') return showMessageBoxWindow(box);
  if (shellOptions.presence === 'headless') {
    const button = box.cancelId ?? 0;
    console.log(`${box.message} ${box.detail ?? ''} No display to ask on: ${box.buttons?.[button] ?? 'OK'}`);
    return button;
  }
  return new Promise((answer) => {
    const open: OpenBox = {
      options: box,
      answer: (button) => {
        openBoxes.splice(openBoxes.indexOf(open), 1);
        answer(button);
      },
    };
    openBoxes.push(open);
    box.signal?.addEventListener('abort', () => {
      if (openBoxes.includes(open)) open.answer(box.cancelId ?? 0);
    });
  });
}
