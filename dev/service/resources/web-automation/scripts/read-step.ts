import type { WebAction, WebLocator } from '../../../../../shared/contracts/web-runs/web-script.ts';

type Plain<Action> = Action extends unknown ? Omit<Action, 'id' | 'tcStepId'> : never;
export type Command = Plain<WebAction>;

const name = '["“「]([^"”」]+)["”」]';
const role = '(?:the )?(?:(button|link|tab|checkbox|heading|dialog|option) )?';
const roles = ['button', 'link', 'tab', 'checkbox', 'heading', 'dialog', 'option'] as const;
type Role = (typeof roles)[number];

const labelled = (value = ''): WebLocator => ({ by: 'label', value });
const withRole = (role: string | undefined, usual: Role, text = ''): WebLocator => ({
  by: 'role',
  role: roles.find((known) => known === role?.toLowerCase()) ?? usual,
  name: text,
});

type Phrase = [pattern: RegExp, write: (...words: (string | undefined)[]) => Command];
const phrase = (words: string) => new RegExp(words, 'gi');

/** How people write down what to do. */
const doing: Phrase[] = [
  [phrase(`open ${name}`), (url = '') => ({ action: 'navigate', url })],
  [
    phrase(`(?:type|enter|and) ${name} into ${name}`),
    (text = '', field) => ({
      action: 'fill',
      target: labelled(field),
      value: { kind: 'literal', text },
    }),
  ],
  [
    phrase(`(?:the|its) (?:account's )?(name|password) into ${name}`),
    (half, field) => ({
      action: 'fill',
      target: labelled(field),
      value: { kind: 'credential', field: half?.toLowerCase() === 'password' ? 'password' : 'username' },
    }),
  ],
  [
    phrase(`choose ${name} (?:in|from|for) ${name}`),
    (value = '', field) => ({ action: 'selectOption', target: labelled(field), value }),
  ],
  [
    phrase(`(?:press|click|tap|tick) ${role}${name}`),
    (role, text) => ({ action: 'click', target: withRole(role, 'button', text) }),
  ],
  [
    phrase(`follow ${role}${name}`),
    (_, text) => ({ action: 'click', target: withRole('link', 'link', text) }),
  ],
  [
    phrase(`wait for ${role}${name}`),
    (role, text) => ({ action: 'waitFor', target: withRole(role, 'heading', text), state: 'visible' }),
  ],
];

/** How people write down what they expect to see. */
const expecting: Phrase[] = [
  [phrase(`address ${name}`), (expected = '') => ({ action: 'assertUrl', expected })],
  [
    phrase(`message ${name}`),
    (expected = '') => ({ action: 'assertText', target: { by: 'css', value: '[role=status]' }, expected }),
  ],
  [
    phrase(`${role}${name}`),
    (role, text) => ({ action: 'assertVisible', target: withRole(role, 'heading', text) }),
  ],
];

export const readInstruction = (text: string) => read(text, doing);
export const readExpectation = (text: string) => read(text, expecting);

/** The commands in the order of the text; nothing when it names something that no phrase accounts for. */
function read(text: string, phrases: Phrase[]): Command[] | undefined {
  const found: { place: number; command: Command }[] = [];
  let rest = text;
  for (const [pattern, write] of phrases) {
    rest = rest.replace(pattern, (match, ...groups) => {
      const place = groups.findIndex((group) => typeof group === 'number');
      found.push({ place: groups[place], command: write(...groups.slice(0, place)) });
      return ' '.repeat(match.length);
    });
  }
  if (/["“「]/.test(rest)) return undefined;
  return found.sort((one, other) => one.place - other.place).map(({ command }) => command);
}
