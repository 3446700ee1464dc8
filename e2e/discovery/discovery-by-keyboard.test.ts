/*
 * Explores an app using only the keyboard, from the button that opens the page to the article that
 * has the focus at the end. It checks where the focus lands when a dialog opens or closes, and
 * what is read out on the way.
 */
import { expect, test } from 'vitest';
import { allowWorkByKeyboard } from '../devices/device-work.fixture.ts';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { openDiscovery } from './discovery.fixture.ts';

test('an app is explored by keyboard alone: its question is answered, and its end comes to the user', async () => {
  const { page, explorer, phone } = await openDiscovery(5);
  // Set after openDiscovery, which resets it to null and would otherwise wipe it out.
  explorer.questionAt = 2;
  await page.getByRole('button', { name: 'Explore app' }).waitFor();
  const user = await keyboardUser(page);
  await user.tabTo(/^button "Explore app"/, 'Shift+Tab');
  await user.press('Enter');
  await page.getByRole('combobox', { name: 'Device to explore' }).filter({ hasText: 'Pixel 8' }).waitFor();
  await user.tabTo(/^button "Start exploration"/);
  // A phase that is over at once is nobody's news, so the phone takes its time.
  phone.behave({ getCurrentPackage: { hangs: true } });
  await allowWorkByKeyboard(page);
  await user.hears(/^Exploring$/);
  // Lets the phone answer again, but only after the announcement was heard; until then the hanging
  // command holds the exploration in that phase.
  phone.behave({});

  const question = page.getByRole('dialog', { name: 'Your input is needed' });
  await question.waitFor();
  // No key is pressed first: the dialog must take the focus by itself.
  await expect.poll(() => question.locator(':focus').count()).toBe(1);
  await user.tabTo(/^button "Done, continue"/);
  await user.press('Enter');

  const end = page.getByRole('dialog', { name: 'Exploration completed' });
  await end.waitFor();
  await expect.poll(() => end.locator(':focus').count()).toBe(1);
  // The records that arrive each second are nobody's news.
  const figures = await page.evaluate(() => window.readOut?.filter((text) => /\d/.test(text)));
  // If nothing had been recorded at all, this would be undefined and fail, so an absent log cannot
  // pass for silence.
  expect(figures).toEqual([]);
  await user.press('Enter');
  await user.isAt(/^article "Explore app"/);
});
