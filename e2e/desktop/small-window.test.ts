import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { shellOf } from './shell.fixture.ts';

/** Whether a control's texts are there in full, and nothing that it lies in cuts it. */
const isWhole = (control: Locator) =>
  control.evaluate((element) => {
    const { left, right } = element.getBoundingClientRect();
    const texts = [element, ...element.querySelectorAll('*')];
    if (texts.some(({ scrollWidth, clientWidth }) => clientWidth > 0 && scrollWidth > clientWidth))
      return false;
    for (let around = element.parentElement; around; around = around.parentElement) {
      const box = around.getBoundingClientRect();
      if (getComputedStyle(around).overflowX !== 'visible' && (left < box.left || right > box.right))
        return false;
    }
    return true;
  });

test('in a small window a record lies over its list, and no control is cut', async () => {
  const { page } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    display: { width: 800, height: 700 },
  });
  const { button, tab, openTool } = shellOf(page);
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  const quickView = page.getByRole('button', { name: /^Open the right-side details panel/ }).first();
  await quickView.press('Enter');
  await page.getByRole('combobox', { name: '1 · Status' }).waitFor();
  expect(await quickView.isVisible()).toBe(false);
  await page.keyboard.press('Escape');
  await expect.poll(() => quickView.evaluate((row) => row === document.activeElement)).toBe(true);

  await button('Project settings').click();
  await tab('Data management').waitFor();
  expect(await isWhole(tab('Data management'))).toBe(true);
  await openTool('Scenario editor');
  await button('Save immutable version').waitFor();
  expect(await isWhole(button('Save immutable version'))).toBe(true);
  await openTool('Device & SDK check');
  const status = page.getByRole('cell', { name: 'Connected' });
  await status.waitFor();
  expect(await isWhole(status)).toBe(true);
});
