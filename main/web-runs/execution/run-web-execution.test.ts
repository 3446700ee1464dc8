import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findWebRunBrowser } from '../../../dev/shell/chromium/find-web-run-browser.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { createBrowserWorkerPlan } from '../browser/worker-plan-files.ts';
import { DestinationGuard, type ResolveHost } from '../network/destination-guard.ts';
import { startLoopbackProxy } from '../network/loopback-proxy.ts';
import { sampleSnapshot } from '../snapshot/sample-snapshot.fixture.ts';
import { openGuardedPage } from './guarded-page.ts';
import { PageConnections } from './page-connections.ts';
import type { RunControl } from './run-control.ts';
import { type Answer, runScript, scopeOf, startSite, told } from './script-run.fixture.ts';
import type { WebExecutionRequest } from './web-execution.ts';

const browser = { executablePath: findWebRunBrowser() ?? '' };
type Sample = Parameters<typeof runScript>[0];
type Actions = Sample['actions'];

const heading = { by: 'role', role: 'heading', name: 'Hello' } as const;
const css = (value: string) => ({ by: 'css', value }) as const;
const open = { action: 'navigate', url: '/' } as const;

async function runOn(
  pages: Record<string, Answer>,
  actions: Actions,
  overrides: Partial<WebExecutionRequest> = {},
  limits: Sample['limits'] = { actionTimeoutMs: 30_000 },
) {
  using site = await startSite(pages);
  const run = runScript({ origin: site.origin, actions, limits }, { browser, ...overrides });
  const outcome = await run.finished;
  return {
    outcome,
    events: told(run.events),
    sequences: run.events.map(({ sequence }) => sequence),
    asked: site.asked,
  };
}

test('A script is carried out step by step, in a browser that its worker guards', async () => {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  const plan = await createBrowserWorkerPlan(folder.path);
  const page = `<h1>Hello</h1><p style="height: 2000px"></p><label>Size <select><option>S<option>L</select></label>
    <label>Name <input></label><button onclick="location = '/done?' + document.querySelector('select').value + document.querySelector('input').value">Go</button>
    <script>navigator.serviceWorker.register('/service-worker.js')</script>`;
  const { outcome, events, sequences, asked } = await runOn(
    { '/': page, '/done': '<h1 id=done>Done\n it</h1>' },
    [
      open,
      { action: 'assertVisible', target: heading },
      { action: 'scroll', direction: 'DOWN', pixels: 2000 },
      { action: 'fill', target: { by: 'label', value: 'Name' }, value: { kind: 'literal', text: 'Anna' } },
      { action: 'selectOption', target: { by: 'label', value: 'Size' }, value: 'L' },
      { action: 'click', target: { by: 'role', role: 'button', name: 'Go' } },
      { action: 'waitFor', target: css('#done'), state: 'visible' },
      { action: 'assertText', target: css('#done'), expected: 'Done it' },
      { action: 'assertUrl', expected: '/done?LAnna' },
      { action: 'finish' },
    ],
    {
      browserWorker: {
        entry: join(import.meta.dirname, '../../web-browser-worker.ts'),
        plan,
        registered: () => {},
        authorityBudget: () => ({ remainingMs: 15_000, reason: 'EXECUTION_LEASE_EXPIRED' }),
        allowLaunch: () => {},
      },
      onEvidence: async (stepId) => {
        if (stepId === 'server-a2') throw new Error('No room');
        return { artifactId: `picture-${stepId}` };
      },
    },
  );
  expect(outcome).toMatchObject({
    status: 'COMPLETED',
    verdict: 'PASSED',
    errorCode: null,
    cleanupConfirmed: true,
  });
  expect(outcome.steps.map(({ verdict }) => verdict)).toEqual([
    'NOT_EVALUATED',
    'PASSED',
    ...Array(5).fill('NOT_EVALUATED'),
    'PASSED',
    'PASSED',
    'NOT_EVALUATED',
  ]);
  expect(events.slice(0, 8)).toEqual([
    'RUN_STATE PREPARING',
    'RUN_STATE RUNNING',
    'STEP_STATE server-a1 RUNNING',
    'STEP_STATE server-a1 COMPLETED NOT_EVALUATED',
    'EVIDENCE_STATE server-a1 STORED',
    'STEP_STATE server-a2 RUNNING',
    'STEP_STATE server-a2 COMPLETED PASSED',
    'EVIDENCE_STATE server-a2 FAILED EVIDENCE_UPLOAD_FAILED',
  ]);
  expect(events.slice(-2)).toEqual(['RUN_STATE COMPLETED PASSED', 'CLEANUP true']);
  expect(asked).toEqual(['/', '/done?LAnna']);
  expect(sequences).toEqual(sequences.map((_, index) => index + 1));
});

const twoButtons = '<button>Go</button><button>Go</button>';
const covered = '<button style="position: absolute">Go</button><div style="position: fixed; inset: 0"></div>';

const hiddenBox = (more: string) =>
  `<label><input type=checkbox style="position: absolute; opacity: 0; width: 0" ${more}><b>Yes</b></label>`;

/** Only so can a field for dates say what it is for. */
const dateOnFocus = `<input placeholder=Day onfocus="this.type = 'date'">`;

const captcha = 'COMPLETED BLOCKED CAPTCHA_UNSUPPORTED';
const failed = 'COMPLETED FAILED ASSERTION_MISMATCH';
const ambiguous = 'COMPLETED BLOCKED TARGET_AMBIGUOUS';
const unavailable = 'ERROR NOT_EVALUATED TARGET_UNAVAILABLE';

const fill = (text: string, field = 'input'): Actions[number] => ({
  action: 'fill',
  target: css(field),
  value: { kind: 'literal', text },
});

const anchor = (size: string) =>
  `<iframe title="reCAPTCHA" src="/recaptcha/api2/anchor?k=k&size=${size}" width=256 height=60></iframe>`;

/** The button, badge and hidden puzzle of a form that is watched without a check box. */
const silentCaptcha = `<button class=g-recaptcha data-sitekey=k>Send</button>
  <div class=grecaptcha-badge data-style=bottomright>${anchor('invisible')}</div>
  <div id=puzzle style="visibility: hidden; position: absolute; top: 0">
    <iframe title="recaptcha challenge expires in two minutes" src="/recaptcha/api2/bframe?k=k"></iframe>
  </div>`;

type Case = [page: string, action: Actions[number], ending: string, actionTimeoutMs?: number];

/** Long enough to open a page, and waited for in full where something never comes. */
const soonMs = 5000;

test.each<[string, Record<string, Case>]>([
  [
    'is not as expected',
    {
      'another text': [
        '<h1>Hello!</h1>',
        { action: 'assertText', target: css('h1'), expected: 'Hello' },
        failed,
        soonMs,
      ],
      'nothing there': ['', { action: 'assertVisible', target: heading }, failed, soonMs],
      'another address': ['', { action: 'assertUrl', expected: '/a' }, failed, soonMs],
    },
  ],
  [
    'takes no such value',
    {
      'a foreign date': ['<input type=date>', fill('24.12.2026'), unavailable],
      'a number beyond the range': ['<input type=range max=100>', fill('150'), unavailable],
      'no color': ['<input type=color>', fill('rot'), unavailable],
      'letters for a number': ['<input type=number>', fill('ten'), unavailable],
    },
  ],
  [
    'has no use for what is filled in',
    {
      'a text that is gone once the next field is there': [
        `<input oninput="this.value = ''; next.focus()"><input id=next>`,
        fill('Anna', 'input:first-child'),
        unavailable,
      ],
      'no field': ['<p>Name</p>', fill('Anna', 'p'), unavailable],
      'a foreign date, once the field has the focus': [dateOnFocus, fill('24.12.2026'), unavailable],
      'a foreign date, by its label': [
        `<label>Day ${dateOnFocus}</label>`,
        fill('24.12.2026', 'label'),
        unavailable,
      ],
    },
  ],
  [
    'has several such elements',
    {
      click: [twoButtons, { action: 'click', target: css('button') }, ambiguous, soonMs],
      look: [twoButtons, { action: 'assertVisible', target: css('button') }, ambiguous, soonMs],
      wait: [twoButtons, { action: 'waitFor', target: css('button'), state: 'visible' }, ambiguous, soonMs],
    },
  ],
  [
    'wants a person',
    {
      code: ['<input autocomplete=one-time-code>', { action: 'finish' }, 'COMPLETED BLOCKED MFA_UNSUPPORTED'],
      'check box': [`<div data-sitekey=k>${anchor('normal')}</div>`, { action: 'finish' }, captcha],
      'puzzle that comes up in the midst of a step': [
        `${silentCaptcha}<script>setTimeout(() => { puzzle.style.visibility = 'visible' }, 1000)</script>`,
        { action: 'waitFor', target: css('#never'), state: 'visible' },
        captcha,
        soonMs,
      ],
    },
  ],
  [
    'never gets ready',
    {
      missing: ['', { action: 'click', target: css('button') }, 'ERROR NOT_EVALUATED ACTION_TIMEOUT', soonMs],
      covered: [
        covered,
        { action: 'click', target: css('button') },
        'ERROR NOT_EVALUATED ACTION_OUTCOME_UNKNOWN',
        soonMs,
      ],
      disabled: [
        hiddenBox('disabled'),
        { action: 'click', target: { by: 'label', value: 'Yes' } },
        'ERROR NOT_EVALUATED ACTION_TIMEOUT',
        soonMs,
      ],
      unmoved: [
        hiddenBox('onclick="return false"'),
        { action: 'click', target: { by: 'label', value: 'Yes' } },
        'ERROR NOT_EVALUATED ACTION_OUTCOME_UNKNOWN',
        soonMs,
      ],
      hanging: [
        '<script>onload = () => { while (true); }</script>',
        { action: 'waitFor', target: css('button'), state: 'visible' },
        'ERROR NOT_EVALUATED ACTION_TIMEOUT',
        soonMs,
      ],
      hidden: [
        '',
        { action: 'waitFor', target: css('button'), state: 'visible', timeoutMs: 100 },
        'ERROR NOT_EVALUATED ACTION_TIMEOUT',
      ],
    },
  ],
])('A page that %s ends the run with its reason', async (_, cases) => {
  type Result = [ending: string | undefined, errorCode: string | null | undefined];
  const tryOut = async (tried: Case, triesLeft = 3): Promise<Result> => {
    const [page, action, ending, actionTimeoutMs = 30_000] = tried;
    const { outcome, events } = await runOn({ '/': page }, [open, action], {}, { actionTimeoutMs });
    const result: Result = [events.at(-2), outcome.steps.at(-1)?.errorCode];
    // On a busy machine the time may be over before there is a page to judge.
    const isUnjudged = outcome.steps.length < 2 && !result[0]?.endsWith(ending);
    return isUnjudged && triesLeft > 0 ? tryOut([page, action, ending], triesLeft - 1) : result;
  };
  const results: Result[] = [];
  // On a busy machine more browsers at once don't start in time.
  for (const queue = Object.values(cases); queue.length > 0; ) {
    results.push(...(await Promise.all(queue.splice(0, 3).map((tried) => tryOut(tried)))));
  }
  expect(results).toEqual(
    Object.values(cases).map(([, , ending]) => [`RUN_STATE ${ending}`, ending.split(' ').at(-1)]),
  );
});

test('A text goes where its field sends the focus, or into the field that replaces it, and a page may copy', async () => {
  const page = `<input id=search onfocus="box.hidden = false; box.focus()"><input id=box hidden>
    <p><input id=new onfocus="this.onfocus = null; this.parentNode.innerHTML = '<input id=new>'"></p>
    <button onclick="navigator.clipboard.writeText('x').then(() => { this.textContent = 'Copied' })">Copy</button>`;
  const { outcome } = await runOn({ '/': page }, [
    open,
    fill('glove', '#new'),
    { action: 'assertText', target: css('#new'), expected: 'glove' },
    fill('scarf', '#search'),
    { action: 'assertText', target: css('#box'), expected: 'scarf' },
    { action: 'click', target: css('button') },
    { action: 'assertText', target: css('button'), expected: 'Copied' },
  ]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test('A page may watch in silence, keep eval to itself and have a date field that shows only on focus', async () => {
  const policy = "script-src 'unsafe-inline'; require-trusted-types-for 'script'";
  const page = `<meta http-equiv=Content-Security-Policy content="${policy}">${silentCaptcha}<label>Day ${dateOnFocus}</label>
    <input id=return onfocus="queueMicrotask(() => { this.type = 'date' })">
    <input id=later disabled><p></p><script>
      eval = undefined;
      document.querySelector('#return').onchange = () => setTimeout(() => { later.disabled = false; }, 500);
      document.querySelector('button').onclick = () => {
        document.querySelector('p').textContent = [...document.querySelectorAll('input')].map(({ value }) => value);
      };
    </script>`;
  const { outcome } = await runOn({ '/': page }, [
    open,
    fill('2026-12-24', 'label'),
    fill('2026-12-26', '#return'),
    fill('Anna', '#later'),
    { action: 'click', target: css('button') },
    { action: 'assertText', target: css('p'), expected: '2026-12-24,2026-12-26,Anna' },
  ]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test('A field may spell a value in its own way, and blanks are blanks', async () => {
  const page = `<input type=datetime-local><input type=color><input type=range><input type=time><input type=date>
    <p>1.234,50\u00a0€ for\u202f2\u2009nights</p><table><tr><td>Tent<td><p>5 €<td></table>
    <select><option>Boat<option selected>Ferry</select>
    <script>
      // A site that takes a day into its list and empties the field again.
      document.querySelector('[type=date]').onchange = ({ target }) => { target.value = ''; };
    </script>`;
  const { outcome } = await runOn({ '/': page }, [
    open,
    fill('2026-12-24 09:30', '[type=datetime-local]'),
    fill('#FF0000', '[type=color]'),
    fill('050', '[type=range]'),
    fill('09:30', '[type=time]'),
    fill('2026-12-24', '[type=date]'),
    { action: 'assertText', target: css('body > p'), expected: '1.234,50 € for 2\u00a0nights' },
    { action: 'assertText', target: css('tr'), expected: 'Tent 5 €' },
    { action: 'assertText', target: css('option:checked'), expected: 'Ferry' },
  ]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

/** It passes the focus to its parts, and takes a date only while all of them are chosen. */
const dateInParts = `<input id=day aria-hidden=true onfocus="month.focus()">
  <b id=month role=spinbutton contenteditable onkeydown="isAll = event.ctrlKey || event.metaKey"
    onbeforeinput="event.preventDefault(); if (isAll && /^\\d\\d.\\d\\d.\\d{4}$/.test(event.data)) day.value = event.data">MM</b>`;

const days = Array.from({ length: 31 }, (_, day) => `<i>${day + 1}</i>`).join(' ');

test('A date may be typed in parts, and what its field or the page lays over others is left or waited for', async () => {
  const drawing = 'position: absolute; left: 0; width: 20px; height: 20px; background: #ccc';
  const page = `${dateInParts}
    <button id=refresh onclick="loader.hidden = false; setTimeout(() => { loader.hidden = true; }, 1000)">Refresh</button>
    <div id=loader hidden style="position: fixed; inset: 0; z-index: 1"></div>
    <div id=panel style="position: relative; padding: 20px">
      <label style="padding-left: 30px"><input type=checkbox style="position: absolute; left: 0"><i style="${drawing}"></i>Yes</label>
      <input id=until onfocus="window.onmousemove = () => { calendar.hidden = window.onmousemove = null; }">
      <div id=calendar hidden style="position: absolute; inset: 20px; top: 50px">${days}</div>
      <p><button id=apply>Apply</button></p>
    </div><p id=taken></p>
    <script>
      onchange = apply.onclick = ({ target }) => { taken.textContent += target.id + target.checked + day.value + ' '; };
      onmousedown = ({ target }) => {
        calendar.hidden = target !== until;
        panel.hidden = !panel.contains(target) && target !== refresh;
      };
    </script>`;
  const refresh = { action: 'click', target: css('#refresh') } as const;
  const [taken, refused] = await Promise.all([
    runOn({ '/': page }, [
      open,
      fill('12/24/2026', '#day'),
      refresh,
      { action: 'click', target: { by: 'label', value: 'Yes' } },
      refresh,
      fill('Friday', '#until'),
      { action: 'click', target: css('#apply') },
      {
        action: 'assertText',
        target: css('#taken'),
        expected: 'true12/24/2026 untilfalse12/24/2026 applyundefined12/24/2026',
      },
    ]),
    runOn({ '/': page }, [open, fill('tomorrow', '#day')]),
  ]);
  expect(taken.outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
  expect(refused.outcome.errorCode).toBe('TARGET_UNAVAILABLE');
});

test('A dialog stays open while it checks what was typed, and when a calendar over its button is closed', async () => {
  const page = `<div style="position: fixed; inset: 50px 0 0" onclick="if (event.target === this) remove()">
    <div style="position: relative; width: 200px; margin: auto">
      <div><input id=code></div>
      <div style="padding: 6px"><input id=day onfocus="calendar.hidden = false"></div>
      <div><button id=save>Save</button></div>
      <div id=loader hidden style="position: absolute; inset: 0"></div>
      <div id=calendar hidden style="position: absolute; inset: 50px 0 0">${days}</div>
    </div></div><p id=taken></p>
    <script>
      code.oninput = () => { loader.hidden = false; setTimeout(() => { loader.hidden = true; }, 1500); };
      save.onclick = () => { taken.textContent = code.value + day.value; };
      onmousedown = ({ target }) => { calendar.hidden = target !== day; };
    </script>`;
  const save: Actions[number] = { action: 'click', target: css('#save') };
  const check = (expected: string): Actions[number] => ({
    action: 'assertText',
    target: css('#taken'),
    expected,
  });
  const { outcome } = await runOn({ '/': page }, [
    ...[open, fill('AB', '#code'), save, check('AB')],
    ...[fill('Friday', '#day'), save, check('ABFriday')],
  ]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test('A press waits for work that covers a dialog, closes short lists, lets a date be taken and reaches a suggestion', async () => {
  const page = `<div id=window style="position: fixed; inset: 0"><div style="padding: 30px">
      <div id=dialog style="position: relative; background: #fff">
        <div><input id=name></div><div id=frame style="padding: 6px"><input id=town></div><div><button id=next>Next</button></div>
        <div><input id=day></div><div><input id=land></div>
        <b id=norway hidden style="position: absolute; top: 0; right: 0">Norway</b>
        <div id=list hidden style="position: absolute; inset: 50px 0 0; background: #fff"><i>Berlin</i></div>
        <div id=work hidden style="position: absolute; inset: 0; background: #fff">${days}</div>
      </div>
    </div></div><p id=taken></p>
    <script>
      let date = 'no date';
      document.querySelector('#name').oninput = () => { work.hidden = false; setTimeout(() => { work.hidden = true; }, 2500); };
      town.oninput = () => { list.hidden = false; };
      land.oninput = () => { norway.hidden = false; };
      land.onblur = () => setTimeout(() => { norway.hidden = true; }, 20);
      norway.onclick = () => { taken.textContent += 'Norway '; };
      day.onblur = () => setTimeout(() => { date = day.value; }, 20);
      onmousedown = ({ target }) => {
        if (!frame.contains(target)) list.hidden = true;
        dialog.hidden = !dialog.contains(target);
      };
      town.onblur = () => { list.hidden = true; };
      next.onclick = () => { taken.textContent += date + ' '; };
    </script>`;
  const press = (selector: string) => ({ action: 'click', target: css(selector) }) as const;
  const { outcome } = await runOn({ '/': page }, [
    ...[open, fill('Ann', '#name'), press('#next'), fill('Ber', '#town'), press('#next')],
    ...[press('#day'), fill('Thursday', '#day'), fill('Friday', '#day'), press('#next')],
    ...[fill('N', '#land'), fill('Nor', '#land'), press('#norway')],
    { action: 'assertText', target: css('#taken'), expected: 'no date no date Friday Norway' },
  ]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test.each(['bars', 'hides'])(
  'A list that %s the rest of its dialog keeps nobody from that, but from the page behind',
  async (what) => {
    // Whoever only hides it may have the focus back unless another field gets it.
    const page = `<main aria-hidden=true><h1>Behind</h1></main><div role=dialog><div id=rest><h1>Hello</h1><button>Go</button></div>
    <aside aria-hidden=true style="position: fixed; left: -300px"><h1>Cart</h1></aside><input id=town role=combobox><b id=list role=option hidden>Seoul</b></div><p id=taken></p><script>
      const bars = ${what === 'bars'};
      const show = (isOpen) => {
        list.hidden = !isOpen;
        rest.inert = bars && isOpen;
        rest.ariaHidden = town.ariaExpanded = String(isOpen);
      };
      const tell = ({ target }) => { taken.textContent += target.textContent + ' '; };
      town.oninput = () => show(true);
      town.onblur = ({ relatedTarget }) => (bars || relatedTarget ? show(false) : setTimeout(() => town.focus()));
      list.onmousedown = tell;
      document.querySelector('button').onclick = tell;
    </script>`;
    const on = (role: 'heading' | 'option' | 'button', name: string) => ({ by: 'role', role, name }) as const;
    const steps: Actions = [
      ...[open, fill('Se', '#town'), { action: 'assertText', target: heading, expected: 'Hello' } as const],
      ...[{ action: 'click', target: on('option', 'Seoul') } as const, fill('Seo', '#town')],
      { action: 'click', target: on('button', 'Go') },
      { action: 'assertText', target: css('#taken'), expected: 'Seoul Go' },
      fill('Seou', '#town'),
    ];
    for (const name of ['Behind', 'Cart', 'Hello']) {
      const state = name === 'Hello' ? 'hidden' : 'visible';
      const last = { action: 'waitFor', target: on('heading', name), state, timeoutMs: 500 } as const;
      const { outcome } = await runOn({ '/': page }, [...steps, last]);
      expect(outcome).toMatchObject({ errorCode: 'ACTION_TIMEOUT', steps: { length: steps.length + 1 } });
    }
  },
);

test('While a dialog bars the page, what is in it is meant, though not while it may have yet to open or to close', async () => {
  const pageWith = (show: string) => `<main id=behind><button onclick="say('asked'); ${show}">Delete</button>
    <input aria-label=Name></main><dialog id=question><input aria-label=Name>
    <button onclick="say('gone'); setTimeout(() => { question.close(); behind.ariaHidden = null }, 700)">Delete</button></dialog>
    <p id=taken></p><script>const say = (text) => { taken.textContent += text + ' '; };
    const ask = async () => { for (const _ of 'ab') await fetch('/uses'); };</script>`;
  const uses: Answer = (_, reply) => void setTimeout(() => reply.end(), 700);
  const press = { action: 'click', target: { by: 'role', role: 'button', name: 'Delete' } } as const;
  const name = { by: 'role', role: 'textbox', name: 'Name' } as const;
  const steps: Actions = [
    ...[open, press, press, press],
    { action: 'waitFor', target: css('#question[open]'), state: 'visible' },
    { action: 'fill', target: name, value: { kind: 'literal', text: 'Ann' } },
    press,
    { action: 'assertText', target: css('#taken'), expected: 'asked gone asked gone' },
    // The page's own is empty.
    { action: 'assertText', target: name, expected: 'Ann' },
  ];
  const outcomes = await Promise.all(
    [
      'setTimeout(() => question.showModal(), 400)',
      "ask().then(() => { question.showModal(); behind.ariaHidden = 'true' })",
      'setTimeout(() => question.show(), 400)',
    ].map(async (show) => {
      const pages = { '/': pageWith(show), '/uses': uses };
      const { outcome } = await runOn(pages, steps, {}, { actionTimeoutMs: 8000 });
      return `${outcome.steps.length} ${outcome.errorCode}`;
    }),
  );
  expect(outcomes).toEqual(['9 ASSERTION_MISMATCH', '9 ASSERTION_MISMATCH', '3 TARGET_AMBIGUOUS']);
});

test('A dialog that stays open can be pressed in again, but says nothing of what the page behind should hold', async () => {
  const page = `<main id=behind><button>Next</button><button>Save</button><input aria-label=Name><input aria-label=Size></main>
      <dialog id=gallery><input aria-label=Name onchange="value = 'Ann'">
      <input id=size aria-label=Size value=1><button onclick="size.value = 2">Larger</button>
      <button onclick="say('next')">Next</button><button onclick="this.disabled = true">Send code</button>
      <button onclick="say('saved')">Save</button></dialog><p id=taken></p><script>
      const say = (text) => { taken.textContent += text + ' '; };
      (async () => { for (;;) await fetch('/news'); })();
      gallery.showModal();
      behind.ariaHidden = 'true';
    </script>`;
  const press = (name: string) =>
    ({ action: 'click', target: { by: 'role', role: 'button', name } }) as const;
  const field = (name: string) => ({ by: 'role', role: 'textbox', name }) as const;
  const { outcome } = await runOn(
    { '/': page, '/news': (_, reply) => void setTimeout(() => reply.end(), 2000) },
    [
      ...[open, press('Next'), press('Next'), press('Larger')],
      // This has come with the press, so nothing has refused it.
      { action: 'assertText', target: field('Size'), expected: '2' },
      press('Send code'),
      { action: 'fill', target: field('Name'), value: { kind: 'literal', text: 'ann' } },
      press('Save'),
      { action: 'assertText', target: css('#taken'), expected: 'next next saved' },
      { action: 'assertText', target: field('Name'), expected: 'Ann' },
    ],
    {},
    { actionTimeoutMs: 10_000 },
  );
  expect(outcome).toMatchObject({ errorCode: 'TARGET_AMBIGUOUS', steps: { length: 10 } });
});

test('A page may answer only once its scripts have come, to keys alone, or when a field is left', async () => {
  const page = `<button id=go>Go</button><input class=name><p id=taken></p><script async src="/late.js"></script>`;
  const script = `const field = document.querySelector('.name');
    let keyed = '';
    go.onclick = () => { taken.textContent = 'Went'; };
    field.onkeydown = () => { field.value = ''; };
    field.onkeyup = () => { keyed = field.value; };
    field.onchange = () => { taken.textContent = keyed; };`;
  const { outcome } = await runOn(
    { '/': page, '/late.js': (_, reply) => void setTimeout(() => reply.end(script), 800) },
    [
      open,
      { action: 'click', target: { by: 'role', role: 'button', name: 'Go' } },
      { action: 'assertText', target: css('#taken'), expected: 'Went' },
      fill('Anna', '.name'),
      { action: 'assertText', target: css('#taken'), expected: 'Anna' },
    ],
  );
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test('What a press has set going is done before the next page or the end, and then changes the result no more', async () => {
  const page = `<h1>Hello</h1><button disabled onclick="save()">Save</button><script>
    setTimeout(() => { document.querySelector('button').disabled = false; }, 1500);
    const save = () => setTimeout(async () => {
      for (const part of 'abc') await fetch('/part', { method: 'POST', body: part });
      await fetch('/saved');
      if (location.search) alert('Saved');
    }, 300);</script>`;
  const take: Answer = (_, reply) => void setTimeout(() => reply.end(), 600);
  const press = { action: 'click', target: { by: 'role', role: 'button', name: 'Save' } } as const;
  const { outcome, asked } = await runOn({ '/': page, '/part': take, '/saved': '' }, [
    ...[open, press],
    ...[{ action: 'navigate', url: '/?last' } as const, press],
    { action: 'assertVisible', target: heading },
  ]);
  expect(outcome).toMatchObject({ status: 'COMPLETED', verdict: 'PASSED', cleanupConfirmed: true });
  expect(asked.filter((path) => path === '/saved')).toHaveLength(2);
});

test('Pages that go on by themselves while the service is asked about the run, as after a login, end no test', async () => {
  const page = (next: number) =>
    next < 10 ? `<p><script>setTimeout(() => location.replace('/${next}'), 50)</script>` : '<h1>Hello</h1>';
  const pages = Object.fromEntries(Array.from({ length: 11 }, (_, at) => [`/${at || ''}`, page(at + 1)]));
  const { outcome } = await runOn(pages, [open, { action: 'assertVisible', target: heading }]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test('A page that is fetched while the mouse is over its link counts as what the press there has set going', async () => {
  const page = `<p id=at>1</p><a href=#>Next</a><p id=taken></p><script>
    let ahead;
    const link = document.querySelector('a');
    const get = () => ahead ??= fetch('/next', { headers: { 'x-sec-purpose': 'prefetch' } });
    link.onmouseenter = get;
    link.onclick = async () => {
      taken.textContent += at.textContent;
      await get();
      ahead = null;
      at.textContent++;
    };</script>`;
  const next: Answer = (_, reply) => void setTimeout(() => reply.end(), 2000);
  const target = { by: 'role', role: 'link', name: 'Next' } as const;
  const { outcome } = await runOn({ '/': page, '/next': next }, [
    open,
    { action: 'scroll', target, direction: 'DOWN', pixels: 1 },
    ...[1, 2].map(() => ({ action: 'click', target }) as const),
    { action: 'assertText', target: css('#taken'), expected: '12' },
  ]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test('A component that is a check box and keeps another one within is pressed once', async () => {
  const page = `<x-box role=checkbox tabindex=0>Yes</x-box><p></p><script>
      const box = document.querySelector('x-box');
      box.attachShadow({ mode: 'open' }).innerHTML = '<label><slot></slot><input type=checkbox></label>';
      box.shadowRoot.querySelector('input').onchange = ({ target }) => {
        document.querySelector('p').textContent += target.checked;
      };
    </script>`;
  const { outcome } = await runOn({ '/': page }, [
    open,
    { action: 'click', target: { by: 'role', role: 'checkbox', name: 'Yes' } },
    { action: 'click', target: { by: 'label', value: 'Yes' } },
    { action: 'assertText', target: css('p'), expected: 'truefalse' },
  ]);
  expect(outcome).toMatchObject({ verdict: 'PASSED', errorCode: null });
});

test('On pages that fade into each other each step is done once', async () => {
  // Two questions can be seen at a time, and an answer leads to the next one.
  const survey = `<script>
    let number = 0;
    function ask() {
      const page = document.createElement('form');
      number += 1;
      page.innerHTML = '<h1>Question ' + number + '</h1><input class=name><label>' +
        '<input type=radio style="position: absolute; opacity: 0; width: 0"><b>Yes</b></label>';
      page.dataset.number = number;
      page.onchange = ({ target }) => {
        fetch('/' + target.type + page.dataset.number);
        if (target.type === 'radio') next(page);
      };
      document.body.append(page);
    }
    const next = (page) => { ask(); setTimeout(() => page.remove(), 300); };
    onload = ask;
  </script>`;
  const answer = (number: number): Actions => [
    {
      action: 'waitFor',
      target: { by: 'role', role: 'heading', name: `Question ${number}` },
      state: 'visible',
    },
    fill('Anna', '.name'),
    { action: 'click', target: { by: 'label', value: 'Yes' } },
  ];
  const { outcome, asked } = await runOn({ '/': survey }, [open, ...[1, 2, 3].flatMap(answer)]);
  expect(outcome.errorCode).toBe(null);
  expect(asked).toEqual(['/', ...[1, 2, 3].flatMap((number) => [`/text${number}`, `/radio${number}`])]);
});

test('A connection that breaks is for the page to bear, unless the script misses something or goes there', async () => {
  const breakOff: Answer = (asked) => void asked.socket.destroy();
  const pages: Record<string, Answer> = {
    '/': `<img src=/half onerror="this.alt = 'gone'"><a href=/off>Off</a><p></p><script>
      const say = (text) => { document.querySelector('p').textContent += text; };
      fetch('/order', { method: 'POST' }).catch(() => say('no order,'))
        .then(() => fetch('/half')).then((reply) => reply.text()).catch(() => say('no list')).then(() => { document.title = 'x'; document.body.id = 'done'; })
    </script>`,
    '/off': breakOff,
    '/order': breakOff,
    '/half': (_, reply) => reply.writeHead(200).write('half', () => reply.destroy()),
  };
  const wait = { action: 'waitFor', target: css('#done'), state: 'visible' } as const;
  const expectText = (expected: string) => ({ action: 'assertText', target: css('p'), expected }) as const;
  const click = { action: 'click', target: css('a') } as const;
  const waitForNothing = { action: 'waitFor', target: css('#never'), state: 'visible' } as const;
  // As if the service had left each request of the page waiting.
  let silences = 0;
  const silent: Partial<WebExecutionRequest> = {
    countSilences: () => silences,
    assertCurrent: async (purpose) => {
      if (purpose === 'PAGE') silences += 1;
    },
  };
  const [met, unmet, lost, late] = await Promise.all([
    runOn(pages, [open, wait, expectText('no order,no list')]),
    runOn(pages, [open, wait, expectText('ordered')], {}, { actionTimeoutMs: soonMs }),
    runOn(pages, [open, wait, click, waitForNothing]),
    runOn({ '/': '<p></p>' }, [open, expectText('ordered')], silent, { actionTimeoutMs: soonMs }),
  ]);
  expect(met.events.at(-2)).toBe('RUN_STATE COMPLETED PASSED');
  expect(met.asked.filter((path) => path === '/order')).toHaveLength(1);
  expect(unmet.events.at(-2)).toBe('RUN_STATE ERROR NOT_EVALUATED NETWORK_UNAVAILABLE');
  expect(late.events.at(-2)).toBe('RUN_STATE ERROR NOT_EVALUATED NETWORK_TIMEOUT');
  expect(lost.events.at(-2)).toMatch(/ERROR NOT_EVALUATED (NETWORK_UNAVAILABLE|ACTION_OUTCOME_UNKNOWN)/);
});

test('What a filter of advertising withholds from this computer is not missed, but what a silent name server does is', async () => {
  using site = await startSite({ '/': '<script src=https://ads.example/a.js></script><h1>Hi</h1>' });
  const fail = (code: string) => () => Promise.reject(Object.assign(new Error(code), { code }));
  const lead = (address: string) => async () => [{ address, family: 4 }];
  const answers: [string, ResolveHost][] = [
    [failed, fail('ENOTFOUND')],
    [failed, lead('0.0.0.0')],
    [failed, lead('127.0.0.1')],
    ['ERROR NOT_EVALUATED DNS_UNAVAILABLE', fail('EAI_AGAIN')],
  ];
  const endings = await Promise.all(
    answers.map(async ([, resolve]) => {
      const run = runScript(
        {
          origin: site.origin,
          allowedOrigins: [site.origin, 'https://ads.example'],
          actions: [open, { action: 'assertText', target: css('h1'), expected: 'Hello' }],
        },
        { browser },
        resolve,
      );
      await run.finished;
      return told(run.events).at(-2);
    }),
  );
  expect(endings).toEqual(answers.map(([ending]) => `RUN_STATE ${ending}`));
});

test("A computer that loses its network breaks a connection; all of a page's go through the run's proxy", async () => {
  using site = await startSite({ '/': '' });
  const { snapshot } = sampleSnapshot({ origin: site.origin, actions: [open] });
  const localApprovals = [{ origin: site.origin, addresses: ['127.0.0.1'] }];
  const control = { isLive: true, assertAuthority: async () => {} } as RunControl;
  const connections = new PageConnections(control);
  const guard = new DestinationGuard({ environment: snapshot.environment, localApprovals });
  const passed: string[] = [];
  const { close, ...proxy } = await startLoopbackProxy({
    policy: guard,
    assertActive: async () => void passed.push('asked'),
  });
  onTestFinished(close);
  // As a company's policy would have it.
  const args = ['--no-proxy-server'];
  await using driven = await chromium.launch({ ...browser, args, chromiumSandbox: false });
  const page = await openGuardedPage(driven, {
    control,
    connections,
    guard,
    proxy,
    actionTimeoutMs: 30_000,
    onNavigation: () => {},
    onPageLost: () => {},
  });
  await page.goto(site.origin);
  expect(passed).not.toEqual([]);
  await page.context().setOffline(true);
  await page.evaluate("fetch('/list').catch(() => {})");
  await expect.poll(() => connections.failure).toBe('NETWORK_UNAVAILABLE');
});

test('A run that cannot begin starts nothing', async () => {
  const refusals: [string, Partial<WebExecutionRequest>][] = [
    ['INPUT_INVALID', { inputHash: 'a'.repeat(64) }],
    ['INPUT_INVALID', { scope: scopeOf('a'.repeat(64)) }],
    ['INPUT_INVALID', { stepIds: { a1: 's1', a2: 's2' } }],
    ['BROWSER_UNAVAILABLE', { browser: { executablePath: '/no/browser' } }],
    [
      'LOCAL_APPROVAL_INVALID',
      { localApprovals: [{ origin: 'http://elsewhere.test', addresses: ['127.0.0.1'] }] },
    ],
  ];
  for (const [code, overrides] of refusals) {
    const { outcome, events } = await runOn({}, [open], overrides);
    expect(outcome).toMatchObject({ status: 'ERROR', errorCode: code, cleanupConfirmed: true, steps: [] });
    expect(events).toEqual([`RUN_STATE ERROR NOT_EVALUATED ${code}`, 'CLEANUP true']);
  }
  vi.stubEnv('DEBUG', 'pw:api');
  onTestFinished(() => void vi.unstubAllEnvs());
  expect((await runOn({}, [open])).outcome.errorCode).toBe('DIAGNOSTIC_MODE_UNSUPPORTED');
});

test('The service is asked for more time also while the browser starts', async () => {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  mkdirSync(folder.path, { recursive: true });
  const [slow, asked] = [join(folder.path, 'browser'), join(folder.path, 'asked')];
  const script = `while [ ! -e '${asked}' ]; do sleep 0.1; done; exec '${browser.executablePath}' "$@"`;
  writeFileSync(slow, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  let questions = 0;
  const assertCurrent = async () => {
    questions += 1;
    // Two are asked before there is a browser to wait for.
    if (questions > 3) writeFileSync(asked, '');
  };
  const slowBrowser = { browser: { executablePath: slow }, assertCurrent };
  const { outcome } = await runOn({ '/': '' }, [open], slowBrowser);
  expect(outcome).toMatchObject({ status: 'COMPLETED', errorCode: null });
});

test('One run at a time uses a local target; a stop ends it', async () => {
  const reached = Promise.withResolvers<void>();
  using site = await startSite({ '/': () => reached.resolve() });
  const sample: Sample = { origin: site.origin, actions: [open], limits: { actionTimeoutMs: 30_000 } };
  const authority = new AbortController();
  const first = runScript(sample, { browser, signal: authority.signal });
  await reached.promise;
  const { scope } = first;
  const second = await runScript(sample, { browser, scope }).finished;
  expect(second).toMatchObject({ status: 'ERROR', errorCode: 'LOCAL_TARGET_BUSY' });
  await expect(first.screenshot()).rejects.toThrow('LOGIN_PRIVACY_REQUIRED');
  first.cancel();
  authority.abort(new LocalWebBoundaryError('ACCESS_REVOKED'));
  expect(await first.finished).toMatchObject({
    status: 'CANCELLED',
    errorCode: 'CANCELLED',
    cleanupConfirmed: true,
  });
  expect(told(first.events).slice(-3)).toEqual([
    'STEP_STATE server-a1 CANCELLED NOT_EVALUATED CANCELLED',
    'RUN_STATE CANCELLED NOT_EVALUATED CANCELLED',
    'CLEANUP true',
  ]);
  await expect(first.observe()).rejects.toThrow('RUN_NOT_READY');
});
