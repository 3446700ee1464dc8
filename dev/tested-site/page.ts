/*
 * Gives the site's pages their common frame: head, style, navigation and heading around the
 * content of each. The title is escaped here, in both places where it appears, but the content is
 * inserted as it is, so callers must escape any plain text they put into it.
 */
import { escapeMarkup } from '../common/markup.ts';

/**
 * `light-dark` picks its first colour in a light scheme and its second in a dark one, which works
 * only because `color-scheme` allows both.
 */
const style = `
  :root { color-scheme: light dark; --sea: light-dark(#087f5b, #63e6be); --line: light-dark(#ced4da, #495057) }
  * { box-sizing: border-box }
  body { margin: 0 auto; padding: 2.5rem 1.5rem; max-width: 40rem; font: 17px/1.6 system-ui, sans-serif }
  nav { display: flex; gap: 1.25rem; padding-bottom: 1rem; border-bottom: 1px solid var(--line) }
  a { color: var(--sea) }
  h1 { margin: 1.75rem 0 1rem; line-height: 1.2 }
  form { display: grid; gap: 1rem; max-width: 24rem }
  label { display: grid; gap: .25rem }
  input, select, button { padding: .55rem .75rem; border: 1px solid var(--line); border-radius: .5rem; font: inherit }
  button { justify-self: start; border: 0; color: light-dark(#fff, #04231a); background: var(--sea) }
  [role=status] { padding: .75rem 1rem; border-left: 4px solid var(--sea); background: light-dark(#e6fcf5, #04231a) }
  li { padding: .35rem 0 }
`;

/** A page of the site as it reaches the browser. The content is markup, the title plain text. */
export function page(title: string, content: string): string {
  // The empty `data:` icon keeps browsers from asking the site for a favicon.
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeMarkup(title)}</title>
<link rel="icon" href="data:,">
<style>${style}</style>
<nav><a href="/">Start</a> <a href="/found">Found things</a> <a href="/pier">Where to find us</a> <a href="/desk">Desk</a></nav>
<main><h1>${escapeMarkup(title)}</h1>${content}</main>
</html>`;
}

/** What the site has to say about what was just done. */
export const message = (text: string) => `<p role="status">${escapeMarkup(text)}</p>`;
