import type { Locator, Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const dalmuri = '달무리 Dalmuri';

test('a rename on top of another one is stored only once the user has seen the other title', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt } = shellOf(page);
  const title = page.getByRole('textbox', { name: 'Name' });
  const rename = async (theirs: string) => {
    await page
      .getByRole('banner')
      .getByRole('button', { name: /^Edit the title/ })
      .click();
    await page.keyboard.type('Night lines');
    await service.control.as('seoyeon', 'PATCH', '/api/projects/prj_dalmuri', { title: theirs });
    await title.press('Enter');
    await page.getByText(`Somebody else has changed it meanwhile: “${theirs}”`).waitFor();
    expect(await title.inputValue()).toBe('Night lines');
  };
  await isAt(dalmuri);
  await rename('Moonlines');
  await title.press('Escape');
  await isAt('Moonlines');

  await rename('Starlines');
  await title.press('Enter');
  await isAt('Night lines');
  await page.getByRole('navigation').getByRole('button', { name: 'Night lines' }).waitFor();
});

test.for([
  ['the application', (page: Page) => page.getByRole('tab', { name: 'Settings' })],
  ['the project', (page: Page) => page.getByRole('button', { name: 'Project settings' })],
] as const)('a project is deleted from the settings of %s once its name was typed', async ([, way]) => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt, tab, button } = shellOf(page);
  await isAt(dalmuri);
  // Its screens stay behind the settings and must not keep the deletion waiting.
  await tab('Test cases').click();
  await way(page).click();
  await button('Schedule deletion').click();
  const dialog = page.getByRole('dialog', { name: 'Delete project' });
  const confirm = dialog.getByRole('button', { name: 'Schedule deletion' });
  const name = dialog.getByLabel('Project name');
  await name.fill('달무리 dalmuri');
  expect(await confirm.isDisabled()).toBe(true);

  await name.fill(` ${dalmuri} `);
  service.control.fail('DELETE /api/projects/prj_dalmuri', 500, 'api.error.server', { times: 1 });
  await confirm.click();
  await button('Got it').waitFor();
  await page.keyboard.press('Escape');
  await button('Got it').waitFor({ state: 'hidden' });
  expect(await name.inputValue()).toBe(` ${dalmuri} `);

  await confirm.click();
  await page.getByText('Project deletion scheduled.').waitFor();
  await isAt('港の窓口 Harbour Desk');
  expect(service.control.records.projects.find('prj_dalmuri')).toBeUndefined();
});

test('a failure is neither closed unread nor takes the keyboard from where the user is', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt, tab, button } = shellOf(page);
  const { members, users } = service.control.records;
  users.add({ name: 'Mateo', email: 'mateo@dalmuri.example', profileImageUrl: null });
  await isAt(dalmuri);
  await button('Project settings').click();
  await tab('Members').click();
  const isFocused = (control: Locator) =>
    vi.waitFor(async () =>
      expect(await control.evaluate((element) => element === document.activeElement)).toBe(true),
    );

  const email = page.getByLabel('Email');
  const refusal = page.getByRole('alert').filter({ hasText: 'Error' });
  await email.fill('nobody@dalmuri.example');
  await email.press('Enter');
  await refusal.waitFor();
  await isFocused(email);
  await email.fill('mateo@dalmuri.example');
  await email.press('Enter');
  await page.getByText('Project member added.').waitFor();
  await refusal.waitFor({ state: 'detached' });

  const role = page.getByRole('combobox', { name: 'Role: Emma Lindqvist' });
  const chooseEditor = async () => {
    await role.press('Enter');
    await page.getByRole('option', { name: 'Editor' }).last().click();
  };
  service.control.fail('PATCH /api/projects/:projectId/members/:memberId', 503, undefined, { times: 1 });
  await chooseEditor();
  await button('Got it').waitFor();
  for (const key of ['Space', 'Enter', 'x']) await page.keyboard.press(key);
  await page.keyboard.press('Tab');
  await isFocused(button('Got it'));
  await page.keyboard.press('Escape');
  await isFocused(role);

  await chooseEditor();
  await page.getByText('Member role changed.').waitFor();
  expect(members.where({ projectId: 'prj_dalmuri', userId: 'usr_emma' }).values('role')).toEqual(['EDITOR']);
  await isFocused(role);
});

test('a project is handed over with its name typed, by buttons that an open list leaves in sight', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { button } = shellOf(page);
  const { users, members } = service.control.records;
  for (const name of ['Ada', 'Ben', 'Cleo', 'Dag', 'Eun']) {
    const { id } = users.add({ name, email: `${name}@dalmuri.example`, profileImageUrl: null });
    members.add({ projectId: 'prj_dalmuri', userId: id, role: 'VIEWER' });
  }
  await button('Project settings').click();
  await button('Transfer ownership').click();
  await page.getByRole('combobox', { name: 'New owner' }).click();
  await page.getByRole('option').first().waitFor();
  const list = await page.getByRole('listbox').boundingBox();
  const cancel = await button('Cancel').boundingBox();
  expect((list?.y ?? 0) + (list?.height ?? 0)).toBeLessThanOrEqual(cancel?.y ?? 0);

  await page.getByRole('option').first().click();
  const confirm = page.getByRole('dialog').getByRole('button', { name: 'Transfer ownership' });
  for (const [typed, isEnough] of [
    ['달무리 dalmuri', false],
    [dalmuri, true],
  ] as const) {
    await page.getByLabel('Enter the project name to confirm').fill(typed);
    expect(await confirm.isEnabled()).toBe(isEnough);
  }

  const answer = Promise.withResolvers<void>();
  const transfer = 'POST /api/projects/:projectId/transfer-ownership';
  service.control.delay(transfer, answer.promise);
  await confirm.press('Enter');
  await vi.waitFor(() => expect(service.control.requests(transfer)).toHaveLength(1));
  // The page behind is out of reach, also while all that could be pressed in the dialog is busy.
  for (const key of ['Enter', 'Tab', 'Tab', 'Tab']) {
    await page.keyboard.press(key);
    expect(await page.evaluate(() => document.activeElement?.closest('[role="dialog"]') !== null)).toBe(true);
  }
  answer.resolve();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(service.control.requests(transfer)).toHaveLength(1);
  const ownerOnly = page.getByText('Only the project owner');
  await expect.poll(() => ownerOnly.evaluate((text) => text.matches(':focus'))).toBe(true);
});
