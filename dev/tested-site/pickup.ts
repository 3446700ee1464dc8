import { escapeMarkup } from '../common/markup.ts';

/** With blanks at which no line breaks, as many sites write numbers. */
const piers = ['Pier\u00a01', 'Pier\u00a03', 'Pier\u00a012'];

const style = `
  :root { color-scheme: light dark; --sea: light-dark(#087f5b, #63e6be); --line: light-dark(#ced4da, #495057);
    --paper: light-dark(#fff, #242424) }
  * { box-sizing: border-box }
  body { margin: 0; height: 100vh; overflow: hidden; font: 17px/1.6 system-ui, sans-serif; background: var(--paper) }
  header { position: fixed; inset: 0 0 auto; height: 4rem; padding: 1.1rem 1.5rem; border-bottom: 1px solid var(--line) }
  main { position: absolute; inset: 4rem 0 0; overflow: auto; padding: 1.5rem max(1.5rem, 50% - 18rem) }
  form { display: grid; gap: 1.25rem }
  .field > label, .field > span { display: block }
  input[type=email], .select { width: 100%; padding: .55rem .75rem; border: 1px solid var(--line); border-radius: .5rem;
    font: inherit; background: none }
  .star { color: light-dark(#c92a2a, #ff8787) }
  .hidden { position: absolute; opacity: 0; width: 0; height: 0 }
  .box { display: inline-block; width: 1.2em; height: 1.2em; margin-right: .5rem; vertical-align: -.2em;
    border: 1px solid var(--line); border-radius: .25rem }
  :checked + .box { background: var(--sea) }
  :disabled ~ * { opacity: .5 }
  a { color: var(--sea) }
  button { justify-self: start; padding: .55rem .75rem; border: 0; border-radius: .5rem; font: inherit;
    color: light-dark(#fff, #04231a); background: var(--sea) }
  [role=listbox] { position: fixed; margin: 0; padding: .25rem; list-style: none; border: 1px solid var(--line);
    border-radius: .5rem; background: var(--paper); box-shadow: 0 4px 16px #0003 }
  [role=option] { padding: .35rem .75rem; border-radius: .25rem }
  [role=option]:hover { background: light-dark(#e6fcf5, #04231a) }
  section { margin-top: 110vh }
`;

/** Runs in the browser. Nothing of it comes at once, as each answer of a server takes its time. */
const script = `
  const app = document.querySelector('main');
  const later = (work) => setTimeout(work, 400);
  const listPiers = ${JSON.stringify(piers)};

  const showForm = () => {
    app.innerHTML = document.querySelector('#form').innerHTML;
    const [form, select, ready] = ['form', '.select', '#ready'].map((one) => app.querySelector(one));
    select.onclick = () => later(() => openList(select));
    form.onsubmit = (event) => {
      event.preventDefault();
      const { email, rules } = form.elements;
      later(() => showDone(email.value, select.textContent, rules.checked));
    };
    new IntersectionObserver(([{ isIntersecting }], observer) => {
      if (!isIntersecting) return;
      observer.disconnect();
      later(() => { ready.textContent = 'Two things are ready for you'; });
    }).observe(ready);
  };

  const openList = (select) => {
    const list = document.createElement('ul');
    const { left, bottom, width } = select.getBoundingClientRect();
    Object.assign(list.style, { left: left + 'px', top: bottom + 4 + 'px', width: width + 'px' });
    list.setAttribute('role', 'listbox');
    list.setAttribute('aria-labelledby', 'pier');
    select.setAttribute('aria-expanded', 'true');
    list.append(...listPiers.map((name) => {
      const option = Object.assign(document.createElement('li'), { textContent: name });
      option.setAttribute('role', 'option');
      option.onclick = () => {
        list.remove();
        select.setAttribute('aria-expanded', 'false');
        later(() => { select.textContent = name; });
      };
      return option;
    }));
    document.body.append(list);
  };

  const showDone = (email, pier, hasAgreed) => {
    history.pushState(null, '', '/pickup/done');
    const said = hasAgreed ? 'We write to ' + email + ' when it is at ' + pier : 'You have not agreed to the rules';
    const status = Object.assign(document.createElement('p'), { textContent: '…' });
    status.setAttribute('role', 'status');
    app.replaceChildren(status);
    later(() => { status.textContent = said; });
  };
  later(showForm);
`;

/** Behaves like a site that is made with today's libraries: it draws its fields itself, and one page is all there is. */
export const pickupPage = () => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Pick it up</title>
<link rel="icon" href="data:,">
<style>${style}</style>
<header><a href="/">Lost and found</a></header>
<main><p>${escapeMarkup('Loading…')}</p></main>
<template id="form">
  <h1>Pick it up</h1>
  <form novalidate>
    <div class="field"><label for="email">Email<span class="star" aria-hidden="true"> *</span></label>
      <input id="email" name="email" type="email" required></div>
    <div class="field"><span id="pier">Pier:</span>
      <div class="select" role="combobox" tabindex="0" aria-haspopup="listbox" aria-expanded="false"
        aria-labelledby="pier">Choose one</div></div>
    <label><input class="hidden" type="checkbox" name="rules"><span class="box"></span>I agree to the
      <a href="/pier/plan" target="_blank">rules of the pier</a></label>
    <button>Send</button>
  </form>
  <section><h2>At the counter</h2><p id="ready">…</p></section>
</template>
<script>${script}</script>
</html>`;
