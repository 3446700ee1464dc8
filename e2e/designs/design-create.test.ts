import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';

test('the next design is typed while one is saved, and a refused one waits beside it', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const stored = (title: string) => control.records.designs.where({ title }).count();
  await page.getByRole('button', { name: 'Add design' }).first().click();
  await page.getByRole('menuitem', { name: 'Register manually' }).click();
  await page.getByRole('checkbox', { name: 'Keep adding after saving' }).check();
  const title = page.getByRole('textbox', { name: 'Title' });

  const answer = Promise.withResolvers<void>();
  control.delay('POST /api/designs', answer.promise, { times: 1 });
  await title.fill('Lobby');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect.poll(() => title.inputValue()).toBe('');
  await page.keyboard.type('Cabin');
  answer.resolve();
  await expect.poll(() => stored('Lobby')).toBe(1);
  expect(await title.inputValue()).toBe('Cabin');

  const refusal = Promise.withResolvers<void>();
  control.fail('POST /api/designs', 400, 'api.error.design.inputInvalid', {
    times: 1,
    after: refusal.promise,
  });
  await page.keyboard.press('Enter');
  await expect.poll(() => title.inputValue()).toBe('');
  await page.keyboard.type('Deck');
  refusal.resolve();
  await page.getByText('Not saved').waitFor();
  await page.keyboard.type(' and hold');
  expect(await title.inputValue()).toBe('Deck and hold');
  await page.keyboard.press('Enter');
  await expect.poll(() => stored('Deck and hold')).toBe(1);
  expect(stored('Cabin')).toBe(0);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(() => stored('Cabin')).toBe(1);
  expect(stored('Lobby')).toBe(1);
});
