/*
 * Holds the vocabulary for reading steps: the roles in three languages, the pattern of a quoted
 * name, and the commands that a phrase can write. Groups captured by a phrase are the arguments of
 * a command, so a missing one arrives as undefined and falls back to a default.
 */
import type { WebAction, WebLocator } from '../../../../../shared/contracts/web-runs/web-script.ts';

/**
 * Goes through the union member by member. A plain Omit on the union would keep only the keys that
 * all actions share.
 */
type Plain<Action> = Action extends unknown ? Omit<Action, 'id' | 'tcStepId'> : never;
export type Command = Plain<WebAction>;

type Words = (string | undefined)[];
export type Phrase = [pattern: RegExp, write: (...words: Words) => Command];
/**
 * The g flag lets replace find every occurrence. It also makes a pattern keep its position between
 * calls of test or exec, so shared phrases should be used with replace.
 */
export const phrase = (words: string) => new RegExp(words, 'gi');

/** A text in quotation marks. */
export const name = '["“「]([^"”」]+)["”」]';

/**
 * These words go into the patterns and are compared in lower case, so keep them lower-case and
 * without characters special to a regular expression.
 */
const roles = {
  button: ['button', '버튼', 'ボタン'],
  link: ['link', '링크', 'リンク'],
  tab: ['tab', '탭', 'タブ'],
  checkbox: ['checkbox', '체크박스', 'チェックボックス'],
  heading: ['heading', '제목', '見出し'],
  dialog: ['dialog', '대화 상자', 'ダイアログ'],
  option: ['option', '옵션', 'オプション'],
} as const;
type Role = keyof typeof roles;

/** What an element may be called, in any language. */
export const roleWords = Object.values(roles).flat().join('|');

/**
 * Without a word, or with an unknown one, the usual role applies: "Button" and "버튼" both give
 * button, while undefined gives what the command passes as usual.
 */
const withRole = (word: string | undefined, usual: Role, text = ''): WebLocator => {
  const known = Object.entries(roles).find(([, words]) => words.some((one) => one === word?.toLowerCase()));
  return { by: 'role', role: (known?.[0] as Role | undefined) ?? usual, name: text };
};
const labelled = (value = ''): WebLocator => ({ by: 'label', value });
/**
 * Any other word counts as the user name.
 */
const passwords = ['password', '비밀번호', 'パスワード'];

/** What steps can ask for. */
export const commands = {
  open: (url = ''): Command => ({ action: 'navigate', url }),
  type: (text = '', field = ''): Command => ({
    action: 'fill',
    target: labelled(field),
    value: { kind: 'literal', text },
  }),
  signIn: (half = '', field = ''): Command => ({
    action: 'fill',
    target: labelled(field),
    value: { kind: 'credential', field: passwords.includes(half.toLowerCase()) ? 'password' : 'username' },
  }),
  choose: (value = '', field = ''): Command => ({ action: 'selectOption', target: labelled(field), value }),
  press: (role: string | undefined, text = ''): Command => ({
    action: 'click',
    target: withRole(role, 'button', text),
  }),
  // A link even if the text names another role.
  follow: (text = ''): Command => ({ action: 'click', target: withRole('link', 'link', text) }),
  wait: (role: string | undefined, text = ''): Command => ({
    action: 'waitFor',
    target: withRole(role, 'heading', text),
    state: 'visible',
  }),
  expectAddress: (expected = ''): Command => ({ action: 'assertUrl', expected }),
  expectMessage: (expected = ''): Command => ({
    action: 'assertText',
    target: { by: 'css', value: '[role=status]' },
    expected,
  }),
  expectElement: (role: string | undefined, text = ''): Command => ({
    action: 'assertVisible',
    target: withRole(role, 'heading', text),
  }),
};
