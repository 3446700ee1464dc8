import { createRequire } from 'node:module';
import type { CommandName } from '../screen/command-name.ts';
import type { CommandBody } from '../screen/commands.ts';
import type { DrivenPhone } from '../screen/driven-phone.ts';
import { DrivenPhones } from '../screen/driven-phones.ts';
import { ServerRefusal } from '../screen/server-refusal.ts';

// Untyped, so that whoever has not installed the server yet can still check everything else.
const { BaseDriver, errors } = createRequire(import.meta.url)('appium/driver');

const refusals: Record<string, new (message: string) => Error> = {
  'stale element reference': errors.StaleElementReferenceError,
  'session not created': errors.SessionNotCreatedError,
  'no such alert': errors.NoAlertOpenError,
  'invalid selector': errors.InvalidSelectorError,
  'invalid argument': errors.InvalidArgumentError,
  'invalid element state': errors.InvalidElementStateError,
};

const phones = new DrivenPhones(process.env.ANDROID_SDK_ROOT);

/** Lets the real Appium server drive the stand-ins for phones. */
export class PhoneDriver extends BaseDriver {
  static executeMethodMap = {
    'mobile: getCurrentPackage': { command: 'getCurrentPackage' },
    'mobile: activeAppInfo': { command: 'getActiveAppInfo' },
  };

  locatorStrategies = ['id', 'accessibility id', 'xpath', '-ios predicate string'];
  readonly #ending = new AbortController();
  #phone: DrivenPhone | undefined;

  async createSession(...wanted: unknown[]) {
    const created = await super.createSession(...wanted);
    this.#phone = await answer(phones.beginSession(this.caps));
    return created;
  }

  async deleteSession(id: string) {
    this.#ending.abort();
    await super.deleteSession(id);
    await answer(this.#phone?.endSession());
  }

  async findElOrEls(using: string, value: string, isMany: boolean, within?: string) {
    const name = within ? 'findElementsFromElement' : 'findElements';
    const found = (await this.#ask(name, { using, value }, within)) as unknown[];
    if (!isMany && found.length === 0) throw new errors.NoSuchElementError();
    return isMany ? found : found[0];
  }

  getPageSource = () => this.#ask('getPageSource');
  getScreenshot = () => this.#ask('getScreenshot');
  getWindowRect = () => this.#ask('getWindowRect');
  getOrientation = () => this.#ask('getOrientation');
  getCurrentPackage = () => this.#ask('getCurrentPackage');
  getActiveAppInfo = () => this.#ask('getActiveAppInfo');
  getAlertText = () => this.#ask('getAlertText');
  activateApp = () => this.#ask('activateApp');
  back = () => this.#ask('back');
  performActions = (actions: CommandBody['actions']) => this.#ask('performActions', { actions });
  releaseActions = () => this.#ask('releaseActions');
  updateSettings = (settings: CommandBody['settings']) => this.#ask('updateSettings', { settings });
  getSettings = () => this.#ask('getSettings');
  getText = (element: string) => this.#ask('getText', {}, element);
  getAttribute = (name: string, element: string) => this.#ask('getAttribute', { name }, element);
  elementDisplayed = (element: string) => this.#ask('elementDisplayed', {}, element);
  elementEnabled = (element: string) => this.#ask('elementEnabled', {}, element);
  getElementRect = (element: string) => this.#ask('getElementRect', {}, element);
  click = (element: string) => this.#ask('click', {}, element);
  setValue = (text: string, element: string) => this.#ask('setValue', { text }, element);
  clear = (element: string) => this.#ask('clear', {}, element);
  execute = (script: string, args: unknown) => this.executeMethod(script, args);

  #ask(name: CommandName, body: Partial<CommandBody> = {}, element?: string): Promise<unknown> {
    return answer(this.#phone?.carryOut(name, body as CommandBody, this.#ending.signal, element));
  }
}

/** Tells what a phone refuses in the server's own way. */
async function answer<Answer>(asked: Promise<Answer> | undefined): Promise<Answer | undefined> {
  try {
    return await asked;
  } catch (error) {
    if (!(error instanceof ServerRefusal)) throw error;
    const Refusal = refusals[error.message] ?? errors.UnknownError;
    throw new Refusal(error.message);
  }
}
