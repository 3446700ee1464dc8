import { KeyboardSensor, type KeyboardSensorProps } from '@dnd-kit/core';

/**
 * The drag kit begins to listen only after a timer. Keys pressed before that are kept and then passed on one at a
 * time, so that each finds the page as the one before has left it.
 */
export class PromptKeyboardSensor extends KeyboardSensor {
  constructor(props: KeyboardSensorProps) {
    super(props);
    const early: KeyboardEvent[] = [];
    const keep = (event: KeyboardEvent) => {
      if (!event.isTrusted) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      early.push(event);
    };
    const pass = () => {
      const event = early.shift();
      if (!event) return removeEventListener('keydown', keep, true);
      // At what has the focus: after the drop, a key may already take up the next thing.
      (document.activeElement ?? document).dispatchEvent(new KeyboardEvent(event.type, event));
      setTimeout(pass);
    };
    addEventListener('keydown', keep, true);
    setTimeout(pass);
  }
}
