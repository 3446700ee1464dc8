/*
 * Runs `announce` on fake timers in a page with two open dialogs and a closing one. The closing
 * one stands last, so simply taking the last modal would fail here.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { announce } from './announce.ts';

test('news come into the dialog in front, or beside the page while none is open, and go again', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  document.body.innerHTML = `
    <div aria-modal="true" id="behind"></div>
    <div aria-modal="true" id="front"></div>
    <div class="vostrel-closing-dialog"><div aria-modal="true"></div></div>`;
  // The child selectors keep the places apart: news inside a dialog don't count as news of the
  // body.
  const readIn = (place: string) =>
    [...document.querySelectorAll(`${place} > [role="status"] > p`)].map(({ textContent }) => textContent);

  announce('3 found');
  vi.advanceTimersByTime(500);
  expect(readIn('#front')).toEqual(['3 found']);
  for (const dialog of document.querySelectorAll('[aria-modal]')) dialog.remove();
  announce('Deleted');
  vi.advanceTimersByTime(500);
  expect(readIn('body')).toEqual(['Deleted']);
  vi.advanceTimersByTime(5_000);
  expect(readIn('body')).toEqual([]);
});
