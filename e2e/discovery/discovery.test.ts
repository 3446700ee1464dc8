/*
 * Five journeys through the exploration of an app, each opened by `openDiscovery`. The tests act
 * on the `page` as a user would and steer the other side through `explorer`, `phone`, `desktop` or
 * `service`. What came of it is then checked away from the screens too: in `phone.taps`, in what
 * `findDesigns` answers or in the records of the service. As a run goes on by itself, tests wait
 * for a tap, a text or a dialog before they take the next step.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../../dev/service/service.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { openDiscovery, startDiscovery } from './discovery.fixture.ts';

test('an app is explored on a phone: watched, helped, ended with its results, which the workspace shows', async () => {
  const { page, explorer, findDesigns, phone } = await openDiscovery(12);
  // Set before the run starts, so that the question awaited below can come up in its course.
  explorer.questionAt = 3;
  const button = (name: string) => page.getByRole('button', { name });

  await button('Explore app').click();
  await startDiscovery(page);
  await page.getByRole('img', { name: 'Screen of the device being explored' }).waitFor();

  const question = page.getByRole('dialog', { name: 'Your input is needed' });
  await question.getByRole('img', { name: 'Screen that needs your attention' }).waitFor();
  await question.getByRole('button', { name: 'Done, continue' }).click();
  // Waits until the dialog has left the page, so that it can't be in the way of the clicks that
  // follow.
  await question.waitFor({ state: 'detached' });

  // Whoever goes elsewhere sees from there how far it is, and finds everything as it was left.
  await page.getByRole('searchbox', { name: 'Search records' }).fill('not been opened');
  await page.getByRole('tab', { name: 'Workspace' }).click();
  await page.getByRole('button', { name: 'Explore app Exploring' }).click();
  await page.getByRole('listitem').filter({ hasText: 'has not been opened from here yet' }).first().waitFor();

  // The notice tells both endings apart: “Exploration ended” as long as results are kept, “Stopped
  // by user” once the switch further down was clicked.
  const end = async (notice: string) => {
    await button('End exploration').click();
    await page.getByRole('dialog', { name: notice }).getByRole('button', { name: 'Close' }).last().click();
  };
  await end('Exploration ended');
  await page.getByRole('region', { name: 'Exploration results' }).getByText('Designs').waitFor();
  // Without any design the title falls back to an empty text, and the next line fails before a
  // title is looked for.
  const [title = ''] = findDesigns();
  expect(title).not.toBe('');
  await page.getByRole('tab', { name: 'Workspace' }).click();
  const design = page.getByTitle(title, { exact: true }).last();
  // Being in the page isn't enough: whatever lies topmost at the element's centre has to be the
  // element or something within it. With left 100, top 40, width 80 and height 20 the point is
  // (140, 50). Outside the viewport nothing is found there, and `contains(null)` is false. The
  // function runs in the browser, so it can't use variables of the test.
  const isInSight = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
  };
  await expect.poll(() => design.evaluate(isInSight)).toBe(true);

  // Both are taken before the second run, as the taps of the first are still counted. After 12
  // taps, say, the wait below ends with the 13th, which proves that the new run is under way when
  // it is stopped.
  const kept = findDesigns();
  const taps = phone.taps.length;
  await button('Explore app').click();
  await button('New app exploration').click();
  await startDiscovery(page);
  await vi.waitFor(() => expect(phone.taps.length).toBeGreaterThan(taps));
  await page.getByRole('switch', { name: 'Keep collected results when stopping' }).click();
  await end('Stopped by user');
  await page.getByText('No new designs or test cases').waitFor();
  // Compares the whole list, so a stopped run may neither add a design nor take one away.
  expect(findDesigns()).toEqual(kept);
});

test('whoever is elsewhere is called to log in, and finds designs and test cases of what lies behind', async () => {
  const { page, desktop, service, phone, explorer, findDesigns, findTestCases, exploreFrom } =
    await openDiscovery(4);
  explorer.questionAt = 1;
  await page.getByRole('button', { name: 'Explore app' }).click();
  await exploreFrom('welcome', 'account');
  await page.getByRole('button', { name: 'Dalmuri for tablets' }).click();
  await desktop.minimizeWindow();
  // The list must match in length as well, so a second notification would fail here.
  await expect.poll(() => desktop.notifications()).toMatchObject([{ title: 'Your input is needed' }]);
  expect(await desktop.badgeCount()).toBe(1);

  await desktop.clickNotification();
  // Kept in a constant because the requests are searched for it below. It has no character that
  // JSON escapes, so it would show up there literally.
  const secret = 'Moon-over-Busan-7';
  await page.getByRole('textbox', { name: 'Email' }).fill('emma@dalmuri.example');
  await page.getByRole('textbox', { name: 'Password' }).fill(secret);
  await page.keyboard.press('Enter');
  await expect.poll(() => desktop.badgeCount()).toBe(0);
  await page.getByRole('dialog', { name: 'Exploration completed' }).waitFor();
  await page.keyboard.press('Escape');
  expect(phone.state?.kept.isSignedIn).toBe(true);
  expect(JSON.stringify(service.control.requests())).not.toContain(secret);

  expect(findDesigns()).toContain('Ticket');
  const results = page.getByRole('region', { name: 'Exploration results' });
  // Matched exactly, since a count of 4 would otherwise be found in 14 as well.
  await results.getByText(`${findTestCases().length}`, { exact: true }).waitFor();
  await page.getByRole('tab', { name: 'Test cases' }).click();
  await page.getByPlaceholder('Search test cases').fill('Ticket');
  await page.getByRole('treeitem', { name: '“Ticket” can be reached' }).first().waitFor();
});

test('another project names the exploration, which goes on without the network, and ends as its user wants', async () => {
  const { page, phone, service, findDesigns } = await openDiscovery(60);
  const explore = page.getByRole('button', { name: 'Explore app' });
  await explore.click();
  await startDiscovery(page);
  await vi.waitFor(() => expect(phone.taps.length).toBeGreaterThan(1));
  await page.getByRole('button', { name: 'Harbour Desk' }).click();
  await explore.click();
  await page.getByText('Dalmuri” is being explored at the moment').waitFor();
  await page.getByRole('button', { name: '달무리 Dalmuri' }).first().click();
  await explore.click();
  const end = page.getByRole('button', { name: 'End exploration' });
  await end.waitFor();

  // The exploration is ended while the network is gone: the choice is acknowledged at once, and
  // the final dialog is awaited only after `reconnect`.
  const reconnect = service.control.cutOff();
  await page.getByText('The server did not respond').waitFor();
  // `count` doesn't wait, so it has to come after the message that shows the lost connection was
  // noticed.
  expect(await page.getByRole('dialog').count()).toBe(0);
  await end.click();
  await page.getByText('Exploration ends the way you chose').waitFor();
  reconnect();
  await page.getByRole('dialog', { name: 'Exploration ended' }).waitFor();
  expect(findDesigns()).not.toEqual([]);
});

test('after a crash the app is simply explored again', async () => {
  // Service and profile are made here and given to both starts, so that the second one meets what
  // the killed one left behind.
  const service = await startService();
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-exploration-'));
  onTestFinished(async () => {
    await service.stop();
    removeFolder(profile);
  });
  const crashed = await openDiscovery(20, { service, profile });
  await crashed.page.getByRole('button', { name: 'Explore app' }).click();
  await startDiscovery(crashed.page);
  await vi.waitFor(() => expect(crashed.phone.taps.length).toBeGreaterThan(1));
  // Killed after at least two taps, hence in the middle of a run.
  await crashed.stop('kill');

  const { page } = await openDiscovery(3, { service, profile });
  await page.getByRole('button', { name: 'Explore app' }).click();
  await startDiscovery(page);
  await page.getByRole('dialog', { name: 'Exploration completed' }).waitFor();
  // Exactly two runs in this order: the interrupted one is closed as cancelled, and the new one is
  // a run of its own.
  expect(service.control.records.discoveryRuns.where({}).values('status')).toEqual([
    'CANCELLED',
    'COMPLETED',
  ]);
});

test('neither other apps nor payments nor a failing service lead a run astray', async () => {
  const { page, phone, service, exploreFrom } = await openDiscovery(5);
  const { control } = service;
  await page.getByRole('button', { name: 'Explore app' }).click();
  await exploreFrom('tonight', 'article');

  // Answers a question as a person with the phone in hand: the reason is awaited, the phone is
  // touched, and only then is the run told to continue. `goOn(why, 'tonight')` touches it with the
  // trail `[{ screen: 'tonight' }]`.
  const goOn = async (why: string, ...screens: string[]) => {
    const question = page.getByRole('dialog', { name: 'Your input is needed' });
    await question.getByText(why).waitFor();
    phone.touch({ trail: screens.map((screen) => ({ screen })) });
    await question.getByRole('button', { name: 'Done, continue' }).click();
  };
  await goOn("The last action's result is uncertain", 'tonight', 'harbours', 'permission');
  const decisions = 'POST /api/mobile-automation/agents/discovery-runs/:runId/decisions';
  // Limited to two refusals, as the run still has to complete below.
  control.refuseExploration(decisions, 'AI_TIMEOUT', { times: 2 });
  await goOn('Return to a safe screen in the selected app', 'tonight');
  // The AI is asked again only after pauses.
  await vi.waitFor(() => expect(phone.taps).toContain('tonight_0'));
  await page.getByRole('dialog', { name: 'Exploration completed' }).waitFor();
  expect(phone.taps).toContain('open_harbour_site');
  // The pattern looks at the start of an id only. So `open_harbour_site`, expected just above,
  // doesn't count, while an id that begins with `site`, `pay` or `permission` would.
  expect(phone.taps.filter((id) => /^(?:pay|permission|site)/.test(id))).toEqual([]);
});
