import { KeyboardSensor, type KeyboardSensorProps } from '@dnd-kit/core';

/**
 * The drag kit begins to listen only after a timer. Keys that a quick hand presses until then wait for it, and come
 * one by one, each after the picture that the one before has led to.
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
      document.dispatchEvent(new KeyboardEvent(event.type, event));
      setTimeout(pass);
    };
    addEventListener('keydown', keep, true);
    setTimeout(pass);
  }
}
