import { setTimeout as wait } from 'node:timers/promises';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { AppiumCommandError } from './appium-command-error.ts';
import type { CommandOptions } from './appium-connection.ts';
import type { WebDriverClient } from './webdriver-client.ts';

const pauseMs = 100;
/** An app shows a text with its next picture, or the one after. */
const showingMs = 500;
const focusMs = 2000;

const fieldClasses: Record<MobilePlatform, RegExp> = {
  android: /EditText|AutoComplete/i,
  ios: /TextField|TextView|SearchField/i,
};

/** Whether an element takes text; what it says is then what somebody typed, or a hint. */
export async function isTextField(
  driver: WebDriverClient,
  elementId: string,
  options: CommandOptions,
): Promise<boolean> {
  const { platform } = driver.getDeviceBinding();
  const className = await driver.readAttribute(elementId, platform === 'ios' ? 'type' : 'class', options);
  return fieldClasses[platform].test(className);
}

/** What stands in a field, without the hint that an empty one shows. */
export async function readContent(
  driver: WebDriverClient,
  elementId: string,
  options: CommandOptions,
): Promise<string> {
  const text = (await driver.readText(elementId, options)) ?? '';
  const { platform } = driver.getDeviceBinding();
  const hint = platform === 'ios' ? 'placeholderValue' : 'hint';
  return text && text === (await driver.readAttribute(elementId, hint, options)) ? '' : text;
}

/** Puts a text into an element in place of what stands there. */
export async function replaceText(
  driver: WebDriverClient,
  elementId: string,
  text: string,
  options: CommandOptions,
): Promise<void> {
  // Whatever else takes a value, as a slider or a picker, can't be cleared and needn't be.
  if (!(await isTextField(driver, elementId, options))) return driver.inputText(elementId, text, options);
  const before = await readContent(driver, elementId, options);
  if (!before && !text) return;
  // Cleared in any case, as not every password field tells that there is something in it.
  const write = async () => {
    await driver.clearText(elementId, options);
    if (text) await driver.inputText(elementId, text, options);
  };
  await write();
  if (driver.getDeviceBinding().platform === 'ios') return;

  // Fields of Flutter take a text only while they have the focus. Without it the server reports a success all the same.
  const hasChanged = async () => {
    const now = await readContent(driver, elementId, options);
    return now === text || now !== before;
  };
  if (await comesTrue(hasChanged, showingMs, options)) return;
  await driver.tapElement(elementId, options);
  const hasFocus = async () => (await driver.readAttribute(elementId, 'focused', options)) === 'true';
  await comesTrue(hasFocus, focusMs, options);
  await write();
}

/** A field that has gone has served: some forms go on by themselves with the last letter. */
async function comesTrue(
  check: () => Promise<boolean>,
  longestMs: number,
  { signal }: CommandOptions,
): Promise<boolean> {
  const deadline = performance.now() + longestMs;
  for (;;) {
    try {
      if (await check()) return true;
    } catch (error) {
      if (error instanceof AppiumCommandError && error.isElementGone) return true;
      throw error;
    }
    if (performance.now() >= deadline) return false;
    await wait(pauseMs, undefined, { signal });
  }
}
