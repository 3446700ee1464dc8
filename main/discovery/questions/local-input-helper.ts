import { setTimeout as wait } from 'node:timers/promises';
import type { DiscoveryAnswer } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryInputField } from '../../../shared/contracts/discovery/discovery-state.ts';
import type { FoundElement } from '../../devices/webdriver/element-client.ts';
import { replaceText } from '../../devices/webdriver/text-fields.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { ensure, isSameRecord } from '../run/ensure.ts';
import { readForegroundApp } from '../run/foreground-app.ts';
import type { CommandStage } from '../run/runtime-context.ts';
import { type FormTarget, findLoginForm, type LoginForm } from './find-login-form.ts';

export type LocalInputs = NonNullable<DiscoveryAnswer['localInputs']>;

type LocalInputHelperOptions = {
  driver: WebDriverClient;
  /** Package or bundle id of the explored app. */
  appId: string;
  /** Fails unless the run's lease allows a command on the device while the run stands there. */
  assertCurrent: (stage: CommandStage) => Promise<void>;
  signal: AbortSignal;
};

const longestLoginMs = 10_000;
const loginPauseMs = 500;

const nothing: LoginForm = { fields: [], button: null };
const emailAddress = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** Types what the user gives into the app's own form. It goes to the device alone, never to the service. */
export class LocalInputHelper {
  readonly #options: LocalInputHelperOptions;
  #form: LoginForm = nothing;

  constructor(options: LocalInputHelperOptions) {
    this.#options = options;
  }

  /** The fields that the screen offers; none for a screen that can't be read. */
  async inspect(): Promise<DiscoveryInputField[]> {
    const form = await this.#read('EXPLORING').catch(() => nothing);
    this.#form = form.fields.length > 0 ? form : nothing;
    return this.#form.fields.map(({ field }) => field);
  }

  /** Fails unless every field has just one fitting value. */
  validate(inputs: LocalInputs): void {
    const { fields } = this.#form;
    const values = new Map(inputs.map(({ id, value }) => [id, value]));
    const isComplete = fields.length > 0 && values.size === inputs.length && values.size === fields.length;
    const fits = fields.every(({ field: { id, type } }) => {
      const value = values.get(id);
      return value && (type !== 'email' || emailAddress.test(value));
    });
    ensure(isComplete && fits, 'INPUT_INVALID');
  }

  /** Fills the form in, if it still is the inspected one, and logs in. Returns whether the form has gone after that. */
  async apply(inputs: LocalInputs): Promise<boolean> {
    this.validate(inputs);
    const form = this.#form;
    this.#form = nothing;
    ensure(isSameRecord((await this.#read('PREPARING')).fields, form.fields), 'STALE_OBSERVATION');
    for (const { field, shown, ...target } of form.fields) {
      const { fields } = await this.#read('PREPARING');
      ensure(
        fields.some((candidate) => isSameTarget(candidate, target)),
        'STALE_OBSERVATION',
      );
      const element = await this.#find(target);
      ensure(element !== undefined && (!element.text || element.text === shown), 'STALE_OBSERVATION');
      const value = inputs.find(({ id }) => id === field.id)?.value;
      ensure(value !== undefined, 'INPUT_INVALID');
      await this.#options.assertCurrent('PREPARING');
      await replaceText(this.#options.driver, element.id, value, this.#command);
    }
    // The values are in the form: whatever is wrong with the button, the user can go on from there.
    return form.button !== null && this.#logIn(form.button, form.fields).catch(() => false);
  }

  /** Returns whether the form has gone. As long as it shows, the run's next picture would hold what was typed. */
  async #logIn(button: FormTarget, fields: readonly FormTarget[]): Promise<boolean> {
    if (!(await this.#press(button))) return false;
    const { driver, assertCurrent, signal } = this.#options;
    const deadline = performance.now() + longestLoginMs;
    for (const { strategy, selector } of fields) {
      while ((await driver.findElements(strategy, selector, this.#command)).length > 0) {
        if (performance.now() >= deadline) return false;
        await wait(loginPauseMs, undefined, { signal });
        await assertCurrent('PREPARING');
      }
    }
    return true;
  }

  async #press(target: FormTarget): Promise<boolean> {
    const { button } = await this.#read('PREPARING');
    if (!button || !isSameTarget(button, target)) return false;
    const element = await this.#find(target);
    if (!element) return false;
    await this.#options.assertCurrent('PREPARING');
    await this.#options.driver.tapElement(element.id, this.#command);
    return true;
  }

  get #command() {
    return { signal: this.#options.signal };
  }

  async #read(stage: CommandStage): Promise<LoginForm> {
    const { driver, appId, assertCurrent } = this.#options;
    await assertCurrent(stage);
    ensure((await readForegroundApp(driver, this.#command)) === appId, 'APP_BLOCKED');
    const { platform } = driver.getDeviceBinding();
    return findLoginForm(await driver.getPageSource(this.#command), { platform, appId });
  }

  /** The one element that the target names, if it can be used. */
  async #find({ strategy, selector }: FormTarget): Promise<FoundElement | undefined> {
    const { driver } = this.#options;
    const [element, ...others] = await driver.findElements(strategy, selector, this.#command);
    if (!element?.visible || others.length > 0) return undefined;
    return (await driver.isElementEnabled(element.id, this.#command)) ? element : undefined;
  }
}

const isSameTarget = (first: FormTarget, second: FormTarget) =>
  first.strategy === second.strategy &&
  first.selector === second.selector &&
  first.className === second.className;
