import { expect, test, vi } from 'vitest';
import { HostActivity } from '../../core/activity/host-activity.ts';
import type { AskOverMainWindow } from '../../core/consent/ask-over-main-window.ts';
import { DiscardQuestion } from './discard-question.ts';

function createQuestion() {
  const activity = new HostActivity();
  const answers: ((mayDiscard: boolean) => void)[] = [];
  const ask: AskOverMainWindow = ({ signal }) =>
    new Promise((answer) => {
      answers.push(answer);
      signal.addEventListener('abort', () => answer(false));
    });
  const options = {
    activity,
    localizedText: (key: string) => key,
    askOverMainWindow: vi.fn(ask),
    showMainWindow: vi.fn(),
  };
  return { ...options, answers, question: new DiscardQuestion(options) };
}

test('asks once for all who want to end the application, and anew after a refusal', async () => {
  const { activity, answers, askOverMainWindow, showMainWindow, question } = createQuestion();
  expect(await question.mayDiscard()).toBe(true);
  expect(showMainWindow).not.toHaveBeenCalled();

  activity.isPageUnsaved = true;
  const quits = [question.mayDiscard(), question.mayDiscard()];
  expect([askOverMainWindow.mock.calls.length, showMainWindow.mock.calls.length]).toEqual([1, 2]);
  answers[0]?.(false);
  expect(await Promise.all(quits)).toEqual([false, false]);

  const later = question.mayDiscard();
  answers[1]?.(true);
  expect(await later).toBe(true);
});

test('asks nothing more once the application ends, and leaves no question behind', async () => {
  const { activity, askOverMainWindow, question } = createQuestion();
  activity.isPageUnsaved = true;
  const quit = question.mayDiscard();
  activity.isQuitting = true;
  question.takeBack();
  expect(await quit).toBe(false);
  expect(await question.mayDiscard()).toBe(true);
  expect(askOverMainWindow).toHaveBeenCalledOnce();
});
