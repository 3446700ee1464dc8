import { expect, test, vi } from 'vitest';
import { replaceText } from './text-fields.ts';
import type { WebDriverClient } from './webdriver-client.ts';

test('a field that something covers for a moment is tapped until it has the focus, and written once', async () => {
  const tapElement = vi.fn();
  const inputText = vi.fn();
  const driver = {
    getDeviceBinding: () => ({ platform: 'android', deviceId: 'phone' }),
    readAttribute: async () => 'android.widget.EditText',
    // The first tap was for what lay over the field.
    takesText: async () => tapElement.mock.calls.length > 1,
    tapElement,
    clearText: async () => {},
    inputText,
  } as unknown as WebDriverClient;
  await replaceText(driver, 'email', 'Alice', {});
  expect(tapElement).toHaveBeenCalledTimes(2);
  expect(inputText).toHaveBeenCalledTimes(1);
});
