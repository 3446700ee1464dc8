import { setTimeout as wait } from 'node:timers/promises';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import type { CommandOptions } from './appium-connection.ts';
import type { WebDriverClient } from './webdriver-client.ts';

const pauseMs = 100;
const longestFocusMs = 5000;
/** Longer than between the two taps that would mark a word. */
const tapAgainMs = 1000;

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
  const isAndroid = driver.getDeviceBinding().platform === 'android';
  const hint = isAndroid ? 'hint' : 'placeholderValue';
  if (!text || text !== (await driver.readAttribute(elementId, hint, options))) return text;
  // Somebody may have typed just that, which an iPhone doesn't tell apart.
  const isTyped = isAndroid && (await driver.matches(elementId, `@showing-hint='false'`, options));
  return isTyped ? text : '';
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
  if (!text && !(await readContent(driver, elementId, options))) return;
  if (driver.getDeviceBinding().platform === 'android') await makeReady(driver, elementId, options);
  // Cleared in any case, as not every password field tells that there is something in it.
  await driver.clearText(elementId, options);
  // Only once, whatever the field says then: an app may have sent a code with its last digit.
  if (text) await driver.inputText(elementId, text, options);
}

/** Fields of Flutter take a text only with the focus. Without it the server reports a success all the same. */
async function makeReady(driver: WebDriverClient, elementId: string, options: CommandOptions): Promise<void> {
  const limit = timeLimit(longestFocusMs);
  let nextTapAt = 0;
  while (!(await driver.takesText(elementId, options))) {
    limit.throwIfAborted();
    // Whatever lies over the field for a moment, such as a loader, takes the tap in its place.
    if (performance.now() >= nextTapAt) {
      await driver.tapElement(elementId, options);
      nextTapAt = performance.now() + tapAgainMs;
    }
    await wait(pauseMs, undefined, { signal: options.signal });
  }
}
