/*
 * Holds the sample data and the markup of a small lost-and-found site: its public pages, a search,
 * a loss report and a desk behind a sign-in. Each page function returns a complete document
 * through `page` and keeps no state, so whoever answers the requests passes in the form, the
 * search text or the refusal. Text that comes from a request is escaped on its way into the
 * markup.
 */
import { escapeMarkup } from '../common/markup.ts';
import { message, page } from './page.ts';

/** Who works at the desk. */
export const deskAccount = { username: 'minji', password: 'night-ferry' };

export const deskPass = 'desk=open';

const found = ['Red scarf', 'Leather glove, left', 'Phone charger', "Child's shoe", 'Umbrella with stars'];
const ships = ['Moonlight Line', 'Sleeper 4014', 'Starling'];

const items = (texts: string[]) =>
  `<ul>${texts.map((text) => `<li>${escapeMarkup(text)}</li>`).join('')}</ul>`;

export const startPage = () =>
  page(
    'Lost and found',
    `<p>Whatever stays behind on a night train or a ferry comes to our counter on the pier.</p>
     <p><a href="/report">Report a loss</a></p>`,
  );

/** Watches who fills in the form, and asks nobody anything. */
const silentCaptcha = `<iframe title="reCAPTCHA" src="/recaptcha/api2/anchor?size=invisible"
  style="position: fixed; right: 0; bottom: 1rem; width: 70px; height: 60px; border: 0"></iframe>`;

/**
 * The form names no action, so the browser posts it to the address the page came from. The field
 * names `thing` and `ship` are the ones `reportedPage` reads.
 */
export const reportPage = () =>
  page(
    'What did you lose?',
    `<form method="post">
       <label>Thing <input name="thing" required></label>
       <label>Ship or train <select name="ship">${ships.map((ship) => `<option>${ship}</option>`).join('')}</select></label>
       <button data-sitekey="lost">Send</button>
     </form>${silentCaptcha}`,
  );

/**
 * `message` escapes the thing itself, so escaping it here too would show the entities as text. The
 * ship goes straight into markup and is escaped on the spot.
 */
export const reportedPage = (form: URLSearchParams) =>
  page(
    'Thank you',
    `${message(`We are looking for: ${form.get('thing')}`)}
     <p>The crew of the ${escapeMarkup(form.get('ship') ?? '')} has been told.</p>`,
  );

/**
 * `null` means that nobody has searched: all things are listed without a count. An empty search
 * also matches all five, but says "5 things". Case doesn't matter: "AR" finds the scarf, the
 * charger and the umbrella, hence "3 things".
 */
export function foundPage(wanted: string | null): string {
  const things = found.filter((thing) => thing.toLowerCase().includes(wanted?.toLowerCase() ?? ''));
  // Says "1 things". The sample has a run that found this out.
  const result = wanted === null ? '' : message(`${things.length} things`);
  // The search text stands inside a quoted attribute, where a double quote would end the value
  // early.
  return page(
    'Found things',
    `<form><label>Search <input name="search" value="${escapeMarkup(wanted ?? '').replaceAll('"', '&quot;')}"></label>
       <button>Search</button></form>${result}${items(things)}`,
  );
}

/** Its plan opens in a window of its own, which nobody asked for. */
export const pierPage = () =>
  page(
    'Where to find us',
    `<p>Open from 6 to 23. <a href="/pickup">Choose another pier</a></p><button onclick="window.open('/pier/plan')">Show the plan</button>`,
  );

export const planPage = () => page('Pier 3', '<p>Left of the stairs, behind the ticket machines.</p>');

export const signInPage = (isRefused = false) =>
  page(
    'Sign in',
    `${isRefused ? message('Name or password is wrong') : ''}
     <form method="post">
       <label>Name <input name="name" autocomplete="username"></label>
       <label>Password <input name="password" type="password" autocomplete="current-password"></label>
       <button>Sign in</button>
     </form>`,
  );

export const deskPage = () =>
  page(
    'Desk',
    `<p>Good evening. These wait for their owners:</p>${items(found)}
     <form method="post" action="/desk/leave"><button>Sign out</button></form>`,
  );

/**
 * Both fields must match exactly, including case. A missing field is `null` and so never matches.
 */
export const isDeskAccount = (form: URLSearchParams) =>
  form.get('name') === deskAccount.username && form.get('password') === deskAccount.password;
