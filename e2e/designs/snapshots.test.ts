/*
 * Checks that a snapshot keeps what it saved when the designs behind it are removed, and that it
 * can be made and read without a mouse. The first test reads a snapshot that the sample brings
 * along, while the other two save a second one from a workspace filtered by tag. Designs are
 * removed directly in the service's records. The last test follows the focus from step to step, so
 * the order of its key presses is part of what it proves.
 */
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

test('a snapshot still shows a design that was deleted since, and leads by keyboard to its test cases', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { designs } = service.control.records;
  const departures = designs.where({ title: 'Departures' }).first();
  if (!departures) throw new Error('The sample has no such design.');
  // Removed before the Snapshots tab is opened, so the picture and details found below cannot
  // depend on the design's record.
  designs.remove(departures);

  await shellOf(page).tab('Snapshots').click();
  await page.getByRole('button', { name: 'Departures', exact: true }).press('Enter');
  const drawer = page.getByRole('dialog');
  await drawer.getByRole('img', { name: 'Departures', exact: true }).first().waitFor();
  await drawer
    .getByRole('link', { name: /^View details in a new window: / })
    .first()
    .press('Enter');
  await drawer.getByRole('button', { name: 'Back to list' }).waitFor();
  // Sent to the page and not to the button: the list returns only if "Back to list" took the focus
  // when the details opened.
  await page.keyboard.press('Enter');
  await drawer.getByRole('button', { name: 'Sorting by price keeps full departures at the end' }).waitFor();
  await page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'hidden' });

  await page.getByRole('button', { name: /^View details: / }).click();
  await page.getByText('7 designs · 39 test cases').waitFor();
  await page.getByRole('img', { name: 'Departures', exact: true }).waitFor();
});

test('the designs of a tag are saved, and stay in the snapshot as they were', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab } = shellOf(page);
  await tab('Workspace').click();
  const filter = page.getByRole('group', { name: 'Tag filter' });
  await filter.getByRole('button', { name: 'Tag filter', exact: true }).press('ArrowDown');
  await page.getByRole('dialog', { name: 'Tag filter' }).getByRole('textbox').fill('booking');
  await page.keyboard.press('Enter');
  await filter.getByText('booking').waitFor();
  // Closes the filter's dialog, while the filter itself stays on for the snapshot.
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Save snapshot' }).click();
  await page.getByRole('textbox', { name: 'Snapshot title' }).fill('Before the new prices');
  await page.keyboard.press('Enter');
  // The sample already has one snapshot, so this is version 2. Waiting for the notice also makes
  // sure that the design is removed only after saving.
  await page.getByText('Snapshot v2 saved.').waitFor();
  const { designs } = service.control.records;
  for (const design of designs.where({ title: 'Departures' }).all()) designs.remove(design);

  await tab('Snapshots').click();
  await page.getByText('Before the new prices').waitFor();
  await page
    .getByRole('button', { name: /^View details: / })
    .first()
    .click();
  await page.getByRole('img', { name: 'Departures', exact: true }).waitFor();
  // The tag that the snapshot was filtered by has to be shown with it.
  await page.getByText('booking', { exact: true }).waitFor();
});

test('by keyboard alone a snapshot is saved, opened and read, and left again for the list', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const user = await keyboardUser(page);
  await user.isAt(/heading "Workspace"/);
  await user.tabTo(/button "Tag filter"/);
  await user.press('Enter');
  await user.isAt(/textbox/);
  await page.keyboard.type('booking');
  await user.press('Enter');
  // The effect of the filter has to be announced, since the focus is still in the dialog.
  await user.hears(/^Designs: 7$/);
  await user.press('Escape');
  // Closing the dialog must hand the focus back to the button that opened it. Later steps ask the
  // same of the save form, the snapshot and the drawer.
  await user.isAt(/button "Tag filter"/);
  // The save button comes before the filter in tab order, hence the way backwards.
  await user.tabTo(/button "Save snapshot"/, 'Shift+Tab');
  await user.press('Enter');
  await user.isAt(/textbox "Snapshot title"/);
  await page.keyboard.type('Before the new prices');
  await user.press('Enter');
  const saved = await user.hears(/Snapshot v2 saved/);
  // The notice must be announced once, not repeated.
  expect(saved).toHaveLength(1);
  await user.isAt(/button "Save snapshot"/);

  await user.tabTo(/^tab/, 'Shift+Tab');
  // The arrow moves from the Workspace tab to its neighbour Snapshots, and Enter opens it.
  await user.press('ArrowUp', 'Enter');
  await user.hears(/^Snapshots$/);
  await user.tabTo(/"View details: Before the new prices"/);
  await user.press('Enter');
  await user.isAt(/heading "Before the new prices"/);
  // However many test cases there are, Tab stops at one of them.
  await user.tabTo(/button ".* Ready"/);
  // End goes to the last test case and Enter opens it, so the button must then be marked as
  // pressed.
  await user.press('End', 'Enter');
  await user.isAt(/button "Book one bed from start to ticket on Xperia 10 Ready" \[pressed\]/);
  await page.getByRole('region', { name: 'Saved test case' }).getByText('Test steps').waitFor();
  await user.tabTo(/button "Back"/, 'Shift+Tab');
  await user.press('Enter');
  // Back in the list, the focus must be on the entry that was opened and not at the top of the
  // page.
  await user.isAt(/"View details: Before the new prices"/);

  // The second way in leads to the test cases alone, in a view that Escape closes.
  await user.tabTo(/"View test cases \(39\): Before the new prices"/);
  await user.press('Enter');
  await user.tabTo(/button ".* Ready"/);
  await user.press('ArrowDown', 'Enter');
  await user.isAt(/button "Back to list"/);
  await user.press('Enter');
  // Going back must land on the very test case that was opened with ArrowDown, not on the first.
  await user.isAt(/button "한도를 초과한 카드는/);
  await user.press('Escape');
  await user.isAt(/"View test cases \(39\): Before the new prices"/);
});
