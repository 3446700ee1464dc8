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

  // Whoever goes on in another field while the typed tag is made stays there.
  const description = page.getByRole('textbox', { name: 'Description' });
  const tag = page.getByRole('combobox', { name: 'Tags' });
  const [refused, made] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const creation = 'POST /api/projects/:projectId/tags';
  control.fail(creation, 400, undefined, { times: 1, after: refused.promise });
  await title.fill('Bridge');
  await tag.fill('lamps');
  await title.press('Enter');
  await description.click();
  await page.keyboard.type('Wheel');
  refused.resolve();
  await expect.poll(() => tag.inputValue()).toBe('lamps');
  await page.keyboard.type(' house');
  expect(await description.inputValue()).toBe('Wheel house');
  control.delay(creation, made.promise, { times: 1 });
  await title.press('Enter');
  await description.click();
  made.resolve();
  await expect.poll(() => stored('Bridge')).toBe(1);
  await page.keyboard.type('Next');
  expect(await title.inputValue()).toBe('');
});
