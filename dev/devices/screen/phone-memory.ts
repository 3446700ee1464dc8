import { appendFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '../replace-file.ts';
import { type AppTraits, ordinaryTraits } from './app-traits.ts';
import type { CommandName } from './command-name.ts';
import type { PhoneState } from './phone-state.ts';

/** What somebody who holds the phone does: taps an element, by its id, or has it show something else. */
export type Touch = { tap: string } | Partial<PhoneState>;

/** How the phone takes a command: how long it lasts at least, and whether it fails or hangs before anything is done. */
export type Manner = { lastsMs?: number; error?: string; hangs?: boolean };

/** One command that the phone was given; `element` is the id of what it was about. */
export type Command = { name: CommandName | 'createSession' | 'deleteSession'; element?: string };

/** What automation leaves running on an Android phone; without it no command is answered. */
const automationProcesses = ['io.appium.uiautomator2.server', 'io.appium.uiautomator2.server.test'];

/**
 * What a phone keeps on disk. It outlives the automation server, which ends with the application, and is how a test
 * reaches a phone that another process drives.
 */
export class PhoneMemory {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** Whether the phone is plugged in, lets this computer in, and has the app. */
  has(appId: string): boolean {
    const state = join(this.#folder, 'state');
    if (!existsSync(join(this.#folder, 'apps', appId)) || !existsSync(state)) return false;
    return readFileSync(state, 'utf8').startsWith('device ');
  }

  get isAutomated(): boolean {
    return automationProcesses.every((name) => this.#processes().includes(name));
  }

  set isAutomated(isAutomated: boolean) {
    const others = this.#processes().filter((name) => !automationProcesses.includes(name));
    const all = isAutomated ? [...others, ...automationProcesses] : others;
    replaceFile(join(this.#folder, 'processes'), `${all.join('\n')}\n`);
  }

  /** What it shows; nothing before its first session. */
  get state(): PhoneState | undefined {
    return this.#read('screen');
  }

  keepState(state: PhoneState): void {
    this.#write('screen', state);
  }

  /** Happens before the phone takes its next command. */
  touch(...touches: Touch[]): void {
    const known = this.#touches().at(-1)?.replace('touches/', '') ?? 0;
    for (const [index, touch] of touches.entries())
      this.#write(`touches/${Number(known) + 1 + index}`, touch);
  }

  takeTouches(): Touch[] {
    return this.#touches().flatMap((name) => {
      const touch = this.#read<Touch>(name);
      rmSync(join(this.#folder, name));
      return touch ?? [];
    });
  }

  /** Holds from the next command on, until it is told otherwise. */
  behave(manners: Partial<Record<Command['name'], Manner>>): void {
    this.#write('manners', manners);
  }

  mannerOf(name: Command['name']): Manner {
    return this.#read<Record<string, Manner>>('manners')?.[name] ?? {};
  }

  /** Makes its app one of another kind, from the next command on; what isn't named is ordinary. */
  describeAs(traits: Partial<AppTraits>): void {
    this.#write('traits', traits);
  }

  get traits(): AppTraits {
    return { ...ordinaryTraits, ...this.#read<Partial<AppTraits>>('traits') };
  }

  note(command: Command): void {
    mkdirSync(this.#folder, { recursive: true });
    appendFileSync(join(this.#folder, 'commands'), `${JSON.stringify(command)}\n`);
  }

  /** Everything that the phone was told since it was first plugged in. */
  get commands(): Command[] {
    const path = join(this.#folder, 'commands');
    if (!existsSync(path)) return [];
    return readFileSync(path, 'utf8')
      .split('\n')
      .slice(0, -1)
      .map((line) => JSON.parse(line));
  }

  /** The ids of all elements that an automation server has tapped. */
  get taps(): string[] {
    return this.commands.flatMap(({ name, element }) => (name === 'click' && element ? element : []));
  }

  #processes(): string[] {
    return readFileSync(join(this.#folder, 'processes'), 'utf8').trim().split('\n');
  }

  #touches(): string[] {
    const folder = join(this.#folder, 'touches');
    const names = existsSync(folder) ? readdirSync(folder) : [];
    return names
      .filter((name) => /^\d+$/.test(name))
      .sort((one, other) => Number(one) - Number(other))
      .map((name) => `touches/${name}`);
  }

  #read<Content>(name: string): Content | undefined {
    const path = join(this.#folder, name);
    if (!existsSync(path)) return undefined;
    return JSON.parse(Buffer.from(readFileSync(path, 'utf8'), 'base64').toString());
  }

  /** Encoded, as journeys search the profile for typed secrets, and the phone may know them. */
  #write(name: string, content: unknown): void {
    replaceFile(join(this.#folder, name), Buffer.from(JSON.stringify(content)).toString('base64'));
  }
}
