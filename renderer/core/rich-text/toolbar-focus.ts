import type { KeyboardEvent } from 'react';

const steps: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

const buttonsOf = (toolbar: HTMLElement) => [
  ...toolbar.querySelectorAll<HTMLElement>('[data-rich-text-editor-control]'),
];

/**
 * Lets the Tab key stop at one button of a toolbar only, as the way past it would otherwise take a press for each.
 */
export function holdOneTabStop(toolbar: HTMLElement | null, stop?: Element): void {
  if (!toolbar) return;
  const buttons = buttonsOf(toolbar);
  const held = stop && buttons.includes(stop as HTMLElement) ? stop : buttons[0];
  for (const button of buttons) button.tabIndex = button === held ? 0 : -1;
}

/** The arrow keys lead from button to button. */
export function moveInToolbar(event: KeyboardEvent<HTMLElement>): void {
  const step = steps[event.key];
  const buttons = buttonsOf(event.currentTarget).filter((button) => !button.matches(':disabled'));
  const place = buttons.indexOf(event.target as HTMLElement);
  if (!step || place < 0) return;
  event.preventDefault();
  buttons.at((place + step) % buttons.length)?.focus();
}
