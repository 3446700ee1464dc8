import type { CommandOptions } from './appium-connection.ts';
import type { FoundElement } from './element-client.ts';
import { isTextField, readContent } from './text-fields.ts';
import type { WebDriverClient } from './webdriver-client.ts';

/** Words inside an element, but for what was typed into fields. */
const innerWords = {
  android: `.//*[@text!='' and not(contains(@class, 'EditText') or contains(@class, 'AutoComplete'))]`,
  ios: './/XCUIElementTypeStaticText',
};

/** What a person reads on an element; each kind of app has its words in another place. */
export async function readWords(
  driver: WebDriverClient,
  { id, text }: FoundElement,
  options: CommandOptions,
): Promise<string> {
  if (await isTextField(driver, id, options)) return readContent(driver, id, options);
  const { platform } = driver.getDeviceBinding();
  const read = (name: string) => driver.readAttribute(id, name, options);
  if (platform === 'ios') {
    // The text of a selected button or tab is its state, "1".
    const isButton = (await read('type')) === 'XCUIElementTypeButton';
    const words = (isButton && (await read('label'))) || text;
    if (words) return words;
  } else {
    const words = text || (await read('content-desc'));
    if (words) return words;
  }
  const inside = await driver.search({ using: 'xpath', value: innerWords[platform] }, options, id);
  return inside.flatMap((inner) => inner.text || []).join(' ');
}
