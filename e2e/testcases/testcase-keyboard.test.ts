import { expect, test, vi } from 'vitest';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

const title = '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다';

test('test cases are found, edited, added and deleted by keyboard alone, and heard', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { testCases, testCaseSteps } = service.control.records;
  const user = await keyboardUser(page);
  await user.isAt(/^heading "Workspace"/);
  await user.tabTo(/^tab /, 'Shift+Tab');
  await user.press('Home', 'ArrowDown');
  await user.isAt(/^tab "Workspace"/);
  await user.press('ArrowDown');
  await user.isAt(/^tab "Test cases"/);
  await user.press('Enter');
  await page.getByText('TC000008').first().waitFor();

  await user.tabTo(/^textbox "Search test cases/);
  await page.keyboard.type('there is none');
  await user.hears(/^No results found/);
  await user.press('Control+A');
  await page.keyboard.type('다섯 번');
  expect(await user.hears(/^1 test cases$/)).toHaveLength(1);
  await user.press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown');
  await user.isAt(/^treeitem "TC000008 틀린/);

  await user.tabTo(/^link/);
  await user.press('Enter');
  await user.isAt(/^heading/);
  await user.tabTo(/^button "Edit"/);
  await user.press('Enter');
  await user.isAt(/^textbox "Title/);
  await user.tabTo(/^textbox "Step name"/);
  await user.tabTo(/^button "Delete"/);
  await user.press('Enter');
  await user.isAt(/^button "Delete"/);
  await user.tabTo(/^textbox "Step name"/);
  // The buttons that stay in place don't cover what is typed.
  const isInSight = () =>
    page.evaluate(() => {
      const { left, bottom } = document.activeElement?.getBoundingClientRect() ?? new DOMRect();
      return document.elementFromPoint(left + 20, bottom - 4) === document.activeElement;
    });
  await expect.poll(isInSight).toBe(true);
  await page.keyboard.type('Once more');
  await user.press('Control+S');
  expect(await user.hears(/^Test case saved$/)).toHaveLength(1);
  expect(testCaseSteps.where({ title: 'Once more' }).all()).toHaveLength(1);
  await user.isAt(/^heading/);
  await user.press('Shift+Tab', 'Shift+Tab');
  await user.isAt(/^button "Back"/);
  await user.press('Enter');
  await user.isAt(/^treeitem "TC000008 틀린/);

  await user.press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown');
  await user.isAt(/^'?treeitem "Add test case: 인증번호"/);
  await user.press('Enter');
  await page.keyboard.type('A lost phone');
  await user.press('Enter');
  expect(await user.hears(/^Added: A lost phone$/)).toHaveLength(1);
  await user.isAt(/^'?button "Add test case: 인증번호"/);
  await user.press('ArrowUp');
  await user.isAt(/^treeitem "TC\d+ A lost phone"/);
  await user.press('Delete');
  await user.tabTo(/^button "Delete"/);
  await user.press('Enter');
  expect(await user.hears(/^Deleted: A lost phone$/)).toHaveLength(1);
  await user.isAt(/^'?treeitem "Add test case: 인증번호"/);
  await vi.waitFor(() => expect(testCases.where({ title: 'A lost phone' }).all()).toEqual([]));
});

test('titles can be read in a window of half the size', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  await page.setViewportSize({ width: 720, height: 450 });
  await page.getByRole('tab', { name: 'Test cases' }).click();
  const link = page.getByRole('link', { name: title });
  await expect.poll(async () => (await link.boundingBox())?.width).toBeGreaterThan(150);
});
