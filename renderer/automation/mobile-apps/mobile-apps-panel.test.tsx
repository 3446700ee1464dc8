/*
 * Drives the mobile apps panel against a running development service instead of mocks. One long
 * test registers an app, edits it and edits it again, while replies get lost, a reading fails and
 * the record changes behind the page. What counts is compared in the service's own records as well
 * as on the page, and each part builds on the app that the part before has left.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { connectPage, openSession, PageSession } from '../../core/session/page-session.fixture.tsx';
import { MobileAppsPanel } from './mobile-apps-panel.tsx';
import { useProjectApps } from './use-project-apps.ts';

/**
 * Awaited at the top of the module, as the page can only be connected once the service's origin is
 * known.
 */
const service = await startService();
const { mobileApps } = service.control.records;
connectPage({
  origin: service.origin,
  token: service.control.signIn('seoyeon').token,
  check: checkApiRequest,
});
afterAll(() => service.stop());
// The page of a test has no layout.
Element.prototype.scrollIntoView = () => {};

const projectId = 'prj_dalmuri';
const appIdentifier = 'example.night.ferry';

/**
 * useProjectApps is a hook and must run inside a component; the panel expects its result as a
 * prop.
 */
function Panel() {
  const projectApps = useProjectApps(projectId);
  return (
    <MobileAppsPanel
      {...{ projectId, projectApps }}
      enteredFrom={projectId}
      inspectedId={undefined}
      onProjectChange={() => {}}
      onInspect={() => {}}
    />
  );
}

/**
 * A pattern rather than a string, so that a label still matches with the mark for required fields
 * behind it.
 */
const label = (key: 'name' | 'identifier' | 'activity') =>
  new RegExp(catalogs[`desktopMobileApps.${key}`].ko);
/**
 * Waits for the field, which may not be on the page yet.
 */
const field = (key: 'name' | 'identifier' | 'activity') =>
  screen.findByLabelText<HTMLInputElement>(label(key));
const type = async (key: 'name' | 'identifier' | 'activity', value: string) =>
  fireEvent.input(await field(key), { target: { value } });
const press = async (name: string | RegExp) => fireEvent.click(await screen.findByRole('button', { name }));
/**
 * Reads the service's records and not the page, so it also sees changes that the page hasn't
 * fetched.
 */
const stored = () => mobileApps.where({ appIdentifier }).all();

test('an app is stored as typed, beside lost replies, failing readings and what colleagues change', async () => {
  const { client } = openSession({ serverUrl: service.origin, userId: 'usr_seoyeon' });
  const scope = { serverUrl: service.origin, userId: 'usr_seoyeon' };
  showWidgets(
    <PageSession client={client} scope={scope}>
      <Panel />
    </PageSession>,
  );
  await type('name', 'Ferry');
  await type('identifier', appIdentifier);
  // The page can't tell that its request arrived. Pressing the button again after the alert must
  // still leave one app, not two.
  service.control.loseReply('POST /api/mobile-automation/apps', { times: 1 });
  const register = catalogs['desktopMobileApps.register'].ko;
  await press(register);
  await screen.findByRole('alert');
  await press(register);
  await screen.findByText(/Ferry.*저장/);
  expect(stored()).toHaveLength(1);

  await press(new RegExp(`${catalogs['desktopMobileApps.edit'].ko}: Ferry`));
  // Waits until the form has switched to the stored app; typing before that could end up in the
  // form for a new one.
  await waitFor(async () => expect((await field('name')).value).toBe('Ferry'));
  await type('name', 'Night ferry');
  // Plays the colleague: changes the current record directly in the service.
  const change = (fields: object) => {
    const [app] = stored();
    if (app) mobileApps.change(app, fields);
  };
  change({ launchActivity: '.Start' });
  // Readings of the project fail until heal is called; the name typed so far has to survive the
  // refetch.
  const heal = service.control.fail('GET /api/projects/:projectId', 500);
  await client.refetchQueries();
  heal();
  expect((await field('name')).value).toBe('Night ferry');
  // A change to a field that wasn't typed in: the save must store the new name and leave '.Deck'
  // alone.
  change({ launchActivity: '.Deck' });
  const update = catalogs['desktopMobileApps.update'].ko;
  await press(update);
  await waitFor(() => expect(stored()).toMatchObject([{ name: 'Night ferry', launchActivity: '.Deck' }]));
  await waitFor(async () => expect(document.activeElement).toBe(await field('name')));

  await press(new RegExp(`${catalogs['desktopMobileApps.edit'].ko}: Night ferry`));
  await type('name', 'Slow ferry');
  // This time both sides change the name. The colleague's value is shown, the typed one stays in
  // the field and the record is not overwritten.
  change({ name: 'Fast ferry' });
  await press(update);
  await screen.findByText(/Fast ferry/);
  expect((await field('name')).value).toBe('Slow ferry');
  expect(stored()).toMatchObject([{ name: 'Fast ferry' }]);
});
