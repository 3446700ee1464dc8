/*
 * Takes one signed-in tester from the Milestones tab through milestone 2.4, its plan and its
 * runner to a stored verdict, then back the same way, with keys as the only input. The keyboard
 * user moves the focus and reads out the place it has reached, so each step starts where the
 * previous one left off. The checks of that place between the steps pin down where the focus lands
 * when a screen, panel or dialog opens or closes. The service's records are read directly just
 * once, to see that the first verdict was really stored.
 */
import { expect, test } from 'vitest';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

test('a tester gets from the milestones to a verdict and back by keyboard alone', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { testRunners, testRecords, stepResults } = service.control.records;
  const runner = testRunners.where({ projectId: 'prj_dalmuri', name: 'Settings' }).first();
  const user = await keyboardUser(page);
  await page.getByRole('tab', { name: 'Milestones' }).waitFor();
  // The first screen has been read out, and the tabs stand before it.
  await user.isAt(/^heading/);
  await user.tabTo(/^tab /, 'Shift+Tab');
  // How many tabs come first is not assumed: the arrow is pressed until the place read out names
  // Milestones. Without such a tab the loop would not end by itself.
  while (!/"Milestones"/.test(await user.place())) await user.press('ArrowDown');
  await user.press('Enter');
  await user.hears(/Milestones/);

  await user.tabTo(/^link "2\.4/);
  await user.press('Enter');
  await user.isAt(/^heading "2\.4/);
  await user.tabTo(/^button "Android regression"/);
  await user.press('Enter');
  await user.isAt(/^heading "Android regression"/);
  await user.tabTo(/^button "Settings"/);
  await user.press('Enter');
  await user.isAt(/^heading "Settings"/);

  await user.tabTo(/^textbox "Search by ID/);
  // With a blank, which is in no id.
  await page.keyboard.type('z z');
  await user.hears(/No results found/);
  // One Backspace for each of the three characters typed, which empties the search and brings the
  // rows back.
  await user.press('Backspace', 'Backspace', 'Backspace');
  // The index counts from zero, so this waits for a fourth row before tabbing on into the list.
  await page.getByRole('row').nth(3).waitFor();
  await user.tabTo(/^button "Open the right-side details panel/);
  const quickView = await user.place();
  await user.press('Enter');
  await user.isAt(/^combobox "1 · Status"/);
  await user.press('ArrowDown', 'ArrowDown', 'Enter');
  await expect
    .poll(() => {
      // The records are looked up anew at each poll, so one that appears only after the key press
      // is found too.
      const ids = testRecords
        .where({ testRunnerId: runner?.id })
        .all()
        .map(({ id }) => id);
      return ids.flatMap((recordId) => stepResults.where({ recordId }).all()).map(({ status }) => status);
    })
    .toContain('PASSED');
  await user.press('Escape');
  // Escape has to return the focus to the very button that opened the panel, not just to the list.
  expect(await user.place()).toBe(quickView);

  // What has been tested leaves a list of untested ones, and the next one follows.
  await user.tabTo(/^combobox "Status"/, 'Shift+Tab');
  await user.press('ArrowDown', 'Enter');
  await user.hears(/\d found/);
  await user.tabTo(/^button "Untested: /);
  // The status of the first one follows from the step above.
  await user.tabTo(/^button "Untested: /);
  // Takes the part between the colon and the closing quote, so a place such as button "Untested:
  // Login" would give Login.
  const [, record] = /: (.*)"/.exec(await user.place()) ?? [];
  await user.press('Enter');
  await user.isAt(/^combobox "New status"/);
  await user.press('ArrowDown', 'ArrowDown', 'Enter');
  await user.tabTo(/^button "Save status"/);
  await user.press('Enter');
  // Exactly one of the texts heard may mention the status: a change that is announced twice fails
  // here.
  expect((await user.hears(/status/i)).filter((text) => /status/i.test(text))).toHaveLength(1);
  await user.isAt(/^button "Untested: /);
  // The saved record has left the untested ones, so the focus must stand on the button of a
  // different one.
  expect(await user.place()).not.toContain(record);
  await user.tabTo(/^'?button "Open the full detail page/, 'Shift+Tab');
  await user.press('Enter');
  // The lookahead refuses the runner's own heading, which would mean that the detail page had not
  // opened.
  await user.isAt(/^'?heading "(?!Settings)/);
  await user.tabTo(/^button "Back"/, 'Shift+Tab');
  await user.press('Enter');
  await user.isAt(/^'?button "The whole app/);

  await user.tabTo(/^button "Back"/, 'Shift+Tab');
  await user.press('Enter');
  await user.isAt(/^button "Settings"/);
  await user.tabTo(/^button "Back"/, 'Shift+Tab');
  await user.press('Enter');
  await user.isAt(/^button "Android regression"/);
});
