import { ServerRefusal } from './server-refusal.ts';
import type { AppOnScreen } from './ui-node.ts';

const invalid = () => new ServerRefusal(400, 'invalid selector');

/** Turns whatever elements are searched by into an XPath. */
export function xpathOf({ platform, appId }: AppOnScreen, using: string, value: string): string {
  if (using === 'xpath') return value;
  if (platform === 'ios') {
    if (using === 'id' || using === 'accessibility id') return `//*[@name=${quote(value)}]`;
    if (using === '-ios predicate string') return `//*[${conditionOf(value)}]`;
  } else {
    if (using === 'accessibility id') return `//*[@content-desc=${quote(value)}]`;
    // The driver takes an id without a package for one of the app.
    const isWhole = /^[a-zA-Z_][\w.]*:[^/]+\/\S+$/.test(value);
    if (using === 'id') return `//*[@resource-id=${quote(isWhole ? value : `${appId}:id/${value}`)}]`;
  }
  throw invalid();
}

function quote(value: string): string {
  if (!value.includes('"')) return `"${value}"`;
  if (value.includes("'")) throw invalid();
  return `'${value}'`;
}

const comparison = /^\s*(\w+)\s*==\s*(?:"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'|([01]))\s*(?:AND\b|&&|$)/i;

/** Understands attributes that equal a text or a flag, joined by AND. */
function conditionOf(predicate: string): string {
  const conditions: string[] = [];
  let rest = predicate;
  while (rest) {
    const [part = '', name, double, single, flag] = comparison.exec(rest) ?? [];
    if (!part) throw invalid();
    const text = (double ?? single ?? '').replace(/\\(.)/g, '$1');
    conditions.push(`@${name}=${flag ? `"${flag === '1'}"` : quote(text)}`);
    rest = rest.slice(part.length);
  }
  return conditions.join(' and ');
}
