import { expect, test } from 'vitest';
import { findWebRunBrowser } from '../../../dev/shell/chromium/find-web-run-browser.ts';
import { runScript, startSite, told } from './script-run.fixture.ts';

const browser = { executablePath: findWebRunBrowser() ?? '' };

const typeLogin = (label: string, field: 'username' | 'password') =>
  ({
    action: 'fill',
    target: { by: 'label', value: label },
    value: { kind: 'credential', field },
  }) as const;

/** Shows what was typed in every way that a page has. */
const indiscreet = `
<style>
  body { font: 16px monospace }
  #pseudo::before { content: attr(data-secret) }
</style>
<form>
  <label>Name <input name=name></label>
  <label>Password <input type=password name=password></label>
  <button>Sign in</button>
</form>
<script>
  document.querySelector('form').onsubmit = (event) => {
    event.preventDefault();
    const secret = document.querySelector('[type=password]').value;
    const picture = 'data:image/svg+xml,' + encodeURIComponent(
      '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="20"><text y="15">' + secret + '</text></svg>');
    const quoted = secret.replaceAll('"', '&quot;');
    document.title = secret;
    history.pushState(null, '', '/in?key=' + encodeURIComponent(secret) + '#' + secret);
    document.cookie = 'session=' + secret;
    localStorage.setItem('session', JSON.stringify({ token: [secret] }));
    console.log(secret);
    console.error(new Error(secret));
    setTimeout(() => { throw new Error(secret); });
    document.body.innerHTML = \`
      <h1>Welcome</h1>
      <p>text \${secret}</p>
      <p>split <b>\${secret.slice(0, 4)}</b><i>\${secret.slice(4)}</i></p>
      <p>encoded \${btoa(secret)}</p>
      <p id=pseudo data-secret="\${quoted}">pseudo </p>
      <p title="\${quoted}" aria-label="\${quoted}">label</p>
      <p style="background-image: url('\${picture}')">background</p>
      <img alt="\${quoted}" src="x">
      <object data="\${picture}">object</object>
      <embed src="\${picture}">
      <ul style="list-style-image: url('\${picture}')"><li>list</li></ul>
      <ul style="list-style-type: '\${CSS.escape(quoted)}'"><li>marker</li></ul>
      <details open><summary>\${secret}</summary>details</details>
      <p style="width: 20px; white-space: nowrap">\${secret}</p>
      <p><span style="display: contents">\${secret}</span></p>
      <div id=host></div>\`;
    document.querySelector('#host').attachShadow({ mode: 'open' }).innerHTML = '<p>shadow ' + secret + '</p>';
  };
</script>`;

async function signIn(password: string) {
  using site = await startSite({ '/': indiscreet });
  const pictures: Buffer[] = [];
  const observations: string[] = [];
  const run = runScript(
    {
      origin: site.origin,
      actions: [
        { action: 'navigate', url: '/' },
        typeLogin('Name', 'username'),
        typeLogin('Password', 'password'),
        { action: 'click', target: { by: 'role', role: 'button', name: 'Sign in' } },
        { action: 'assertVisible', target: { by: 'role', role: 'heading', name: 'Welcome' } },
        { action: 'waitFor', target: { by: 'css', value: '#never' }, state: 'visible', timeoutMs: 1000 },
      ],
      limits: { actionTimeoutMs: 30_000 },
    },
    {
      browser,
      credentialRef: '6f1b1b0e-3f3f-4d6e-9a57-0c8f6f1d2b3a',
      vault: { use: ({ field, fillNative }) => fillNative(field === 'password' ? password : 'anna') },
      onEvidence: async (_, png) => {
        pictures.push(png);
        observations.push((await run.observe()).aria);
        return undefined;
      },
    },
  );
  return { outcome: await run.finished, events: run.events, pictures, observations };
}

test('What leaves a run is the same whatever the password was', async () => {
  const [one, other] = await Promise.all([signIn('Kq"7\\v-t&Xw'), signIn('wX&t-v\\7"qK')]);
  expect(one.outcome).toMatchObject({ errorCode: 'ACTION_TIMEOUT', cleanupConfirmed: true });
  expect(one.outcome.evidence.map(({ errorCode, status }) => errorCode ?? status)).toEqual([
    ...Array(3).fill('EVIDENCE_CAPTURE_BLOCKED'),
    ...Array(3).fill('DELIVERED'),
  ]);
  expect(one.observations[0]).toContain('paragraph: text [REDACTED]');
  expect(one.observations).toEqual(other.observations);
  expect(one.pictures.map((picture, index) => picture.equals(other.pictures[index] ?? picture))).toEqual([
    true,
    true,
    true,
  ]);
  expect(told(one.events)).toEqual(told(other.events));
});

/** Opens a page after a login was typed, and returns the run's last picture or what became of it. */
async function photograph(page: string) {
  using site = await startSite({ '/': '<label>Name <input></label>', '/next': page });
  let picture: Buffer | undefined;
  const { finished } = runScript(
    {
      origin: site.origin,
      actions: [
        { action: 'navigate', url: '/' },
        typeLogin('Name', 'username'),
        { action: 'navigate', url: '/next' },
      ],
      limits: { actionTimeoutMs: 30_000 },
    },
    {
      browser,
      credentialRef: '6f1b1b0e-3f3f-4d6e-9a57-0c8f6f1d2b3a',
      vault: { use: ({ fillNative }) => fillNative('anna') },
      onEvidence: async (_, png) => {
        picture = png;
        return undefined;
      },
    },
  );
  const { evidence } = await finished;
  return evidence.at(-1)?.errorCode ?? picture;
}

test('What an ordinary site keeps in the browser hides nothing of it', async () => {
  const text = '<h1>When we open in 1 of 2 harbours</h1><p>Home: orders and all the rest</p>';
  const keeping = `<script>
    document.cookie = 'lang=en'; document.cookie = 'consent=1'; document.cookie = 'theme=harbours';
    localStorage.setItem('texts', JSON.stringify([[[[[[[[{ title: 'Home: orders and all the rest' }]]]]]]]]));
    localStorage.setItem('list', JSON.stringify(Array.from({ length: 5000 }, (_, id) => ({ id, name: 'harbours' }))));
    history.replaceState(null, '', '?tab=orders#/home');
  </script>`;
  const [plain, kept, wronged] = await Promise.all([
    photograph(text),
    photograph(text + keeping),
    photograph(`${text}<p>anna</p>`),
  ]);
  expect(plain).toBeInstanceOf(Buffer);
  expect(kept).toEqual(plain);
  expect(wronged).not.toEqual(plain);
});

const elements = (tag: string, texts: string[], blank = '') =>
  texts.map((text) => `<${tag}>${text}</${tag}>`).join(blank);

test('Words and numbers that stand apart are shown, also where nothing stands between their elements', async () => {
  const days = Array.from({ length: 31 }, (_, day) => `${day + 1}`);
  const photographWith = (blank: string) =>
    photograph(`
      <style>nav, section { display: flex; gap: 9px } section { flex-wrap: wrap; width: 200px }</style>
      <nav>${elements('a', ['Home', 'Orders', 'Customers', 'Sign in', 'Wi-Fi', 'Bestellübersicht', '주문'], blank)}</nav>
      <table>${elements(
        'tr',
        [
          ['Order', 'Customer', 'Date', 'Status', 'Total'],
          ['ORD-2024-00123', 'Miller', '2024-12-24', 'Suspended', '120'],
          ['ORD-2024-00124', 'GitHub', '12/24/2024', 'OPEN', '24/7'],
        ].map((cells) => elements('td', cells, blank)),
        blank,
      )}</table>
      <section>${elements('b', ['S', 'M', 'T', 'W', 'T', 'F', 'S', '29', '30', ...days], blank)}</section>
      ${elements('p', ['userName', 'iPhone15', 'backend', 'frontend', 'urgent', '1204', 'Germany'], blank)}`);
  const [dense, loose] = await Promise.all(['', ' '].map(photographWith));
  expect(dense).toBeInstanceOf(Buffer);
  expect(dense).toEqual(loose);
});

test('A token is hidden, whatever pieces it stands in', async () => {
  const tokens = [
    ['4f9a03b7c2d1deadbeef8e6a51f0', '9b1c77e0a4f2cafebabe3d5081c6'],
    ['dGhpcyBpcyBhIHNlY3JldA==', 'QW5vdGhlciBvbmUgaXMgaGVy'],
    ['JBSWY3DPEHPK3PXPMFRGGZDF', 'NNUW4ZZAN5TCA5DIMUQHOZLC'],
    ['qmxzkfpwlrtbvhngdjcswyae', 'tbvhngdjqmxzcswyaekfpwlr'],
    ['582039471694027318650927', '907315826402859371640283'],
    ['7c9e6679-7425-40de-944b-e07fc1f90ae7', '550e8400-e29b-41d4-a716-446655440000'],
  ];
  const phrases = [
    'abandon ability able about above absent absorb abstract absurd abuse access accident',
    'witness ability able about above absent absorb abstract absurd abuse access accident',
  ];
  const cut = (token: string, length: number) => token.match(new RegExp(`.{1,${length}}`, 'g')) ?? [];
  const ways: ((token: string) => string)[] = [
    (token) => `<p>${elements('b', cut(token, 5))}</p>`,
    (token) => elements('div', cut(token, 4)),
    (token) =>
      `<p style="display: flex; gap: 9px; white-space: nowrap">${elements('i', ['Key', ...cut(token, 8), 'Copy'])}</p>`,
    (token) => `<p>${cut(token, 12).join('<br>')}</p>`,
    (token) =>
      elements('div', [token.slice(0, 12), token.slice(12, 16), token.slice(16, 20), token.slice(20)]),
    (token) => `<p style="width: 50px">${cut(token, 3).join('<wbr>')}</p>`,
    (token) => `<p>${cut(token, 6).join('\u200b')}</p>`,
    (token) => `<div><template shadowrootmode=open>${elements('div', cut(token, 6))}</template></div>`,
  ];
  const photographSet = (set: number) =>
    photograph(`
      <style>body { font: 9px monospace; columns: 4 } section { break-inside: avoid }</style>
      ${elements(
        'section',
        tokens.flatMap((pair) => ways.map((way) => way(pair[set] ?? ''))),
      )}
      ${elements('section', phrases[set]?.split(' ') ?? [])}`);
  const [one, other] = await Promise.all([0, 1].map(photographSet));
  expect(one).toBeInstanceOf(Buffer);
  expect(one).toEqual(other);
});

test('No text of a page holds up its picture', async () => {
  expect(await photograph(`<p>${'eyJ-'.repeat(100_000)}</p>`)).toBeInstanceOf(Buffer);
});

test('There is no picture of a login that cannot be covered', async () => {
  const closed = `<div></div><script>
    document.querySelector('div').attachShadow({ mode: 'closed' }).innerHTML = 'Hello an<b>na</b>';
  </script>`;
  const results = await Promise.all([closed, '<math><mtext>anna</mtext></math>'].map(photograph));
  expect(results).toEqual(Array(2).fill('EVIDENCE_CAPTURE_FAILED'));
});
