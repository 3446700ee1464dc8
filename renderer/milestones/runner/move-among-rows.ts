import type { KeyboardEvent } from 'react';

const quickViews = '.vostrel-runner-overview__quick-view-cell button';

/** Up and down lead to the next row's quick view, so that a tester gets from one test case to the next. */
export function moveAmongRows(event: KeyboardEvent<HTMLButtonElement>): void {
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const views = [...document.querySelectorAll<HTMLElement>(quickViews)];
  views[views.indexOf(event.currentTarget) + step]?.focus();
}
