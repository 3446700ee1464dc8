import type { DiscoveryInputField } from '../../../shared/contracts/discovery/discovery-state.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { InspectorError } from '../../devices/hierarchy/inspector-error.ts';
import { isHint } from '../../devices/hierarchy/shown-hint.ts';
import { type SourceNode, walkSource } from '../../devices/hierarchy/walk-source.ts';
import { withoutToasts } from '../../devices/hierarchy/without-toasts.ts';

const longestSource = 2_000_000;
const longestSelector = 200;
const longestLabel = 120;
const mostFields = 12;

/** An element of the app that can be found again on the device. */
export type FormTarget = {
  strategy: 'resourceId' | 'accessibilityId';
  selector: string;
  className: string;
};
type InputTarget = FormTarget & {
  field: DiscoveryInputField;
  /** What the device answers for the field's text while nothing is written in it. */
  shown: string;
};

export type LoginForm = {
  /** Empty fields that the user can fill in from the page. */
  fields: InputTarget[];
  /** The one button that logs in, if the screen has just one. */
  button: FormTarget | null;
};

type App = { platform: MobilePlatform; appId: string };
type Attributes = SourceNode['attributes'];

/** Finds what the user has to fill in on a screen of the app. On a screen that is in doubt it finds nothing. */
export async function findLoginForm(source: string, app: App): Promise<LoginForm> {
  const nodes = await readNodes(source, app.platform);
  const screen = new AppScreen(nodes, app);
  return { fields: findFields(screen), button: findButton(screen) };
}

async function readNodes(source: string, platform: MobilePlatform): Promise<SourceNode[]> {
  if (source.length > longestSource) return [];
  const nodes: SourceNode[] = [];
  try {
    await walkSource(withoutToasts(source), platform, {
      visitValue: () => {},
      visitNode: (node) => nodes.push(node),
    });
    return nodes;
  } catch (error) {
    if (error instanceof InspectorError) return [];
    throw error;
  }
}

/** Reads a screen by the names that its platform gives to elements and attributes. */
class AppScreen {
  readonly nodes: readonly SourceNode[];
  readonly #app: App;
  readonly #isIos: boolean;

  constructor(nodes: readonly SourceNode[], app: App) {
    this.nodes = nodes;
    this.#app = app;
    this.#isIos = app.platform === 'ios';
  }

  /** Whether nothing on the screen belongs to another app. */
  get isOfApp(): boolean {
    const { appId } = this.#app;
    if (!this.#isIos) return this.nodes.every(({ attributes }) => (attributes.package || appId) === appId);
    const apps = this.nodes.filter(({ name }) => name === 'XCUIElementTypeApplication');
    return apps.length === 1 && (apps[0]?.attributes.bundleId || appId) === appId;
  }

  get namesApp(): boolean {
    return this.#isIos || this.nodes.some(({ attributes }) => attributes.package === this.#app.appId);
  }

  isInput(node: SourceNode): boolean {
    const className = classOf(node);
    return this.#isIos
      ? /^XCUIElementType(?:SecureTextField|TextField|TextView|SearchField)$/.test(className)
      : /(?:^|\.)EditText$/.test(className);
  }

  isVisible({ attributes }: SourceNode): boolean {
    return (this.#isIos ? attributes.visible : attributes.displayed) !== 'false';
  }

  /** What an input shows while nothing is written in it: nothing or its hint. `undefined` when something is. */
  shownWhileEmpty({ attributes }: SourceNode): string | undefined {
    const shown = (this.#isIos ? attributes.value : attributes.text) ?? '';
    return !shown.trim() || isHint(shown, attributes) ? shown : undefined;
  }

  /** What its users know it by, so not its id in the app's code. */
  labelOf({ attributes }: SourceNode): string {
    const own = this.#isIos ? attributes.label || attributes.placeholderValue : attributes['content-desc'];
    return attributes.hint || own || '';
  }

  captionOf({ attributes }: SourceNode): string {
    const own = this.#isIos ? attributes.label : attributes.text;
    return (own || attributes['content-desc'] || '').trim();
  }

  /** How the element is found again; nothing when others have the same name. */
  targetOf(node: SourceNode): FormTarget | undefined {
    const resourceId = node.attributes['resource-id'] ?? '';
    const isOwnId = !this.#isIos && resourceId.startsWith(`${this.#app.appId}:id/`);
    const attribute = isOwnId ? 'resource-id' : this.#isIos ? 'name' : 'content-desc';
    const selector = node.attributes[attribute] ?? '';
    const matches = this.nodes.filter(({ attributes }) => attributes[attribute] === selector);
    if (!selector || selector.length > longestSelector || matches.length !== 1) return undefined;
    return {
      strategy: isOwnId ? 'resourceId' : 'accessibilityId',
      selector,
      className: classOf(node),
    };
  }
}

const classOf = ({ name, attributes }: SourceNode) => attributes.class || name;

const provesHuman = /captcha|생체인증|보안문자|キャプチャ|生体認証/i;
const describingAttributes = [
  'resource-id',
  'content-desc',
  'name',
  'label',
  'hint',
  'placeholderValue',
  'text',
];

const asksForProof = ({ attributes }: SourceNode) =>
  provesHuman.test(describingAttributes.map((name) => attributes[name] ?? '').join(' '));

function findFields(screen: AppScreen): InputTarget[] {
  if (!screen.isOfApp || !screen.namesApp || screen.nodes.some(asksForProof)) return [];
  const fields: InputTarget[] = [];
  for (const node of screen.nodes) {
    const isUsable = screen.isInput(node) && node.attributes.enabled === 'true' && screen.isVisible(node);
    const shown = isUsable ? screen.shownWhileEmpty(node) : undefined;
    const target = shown === undefined ? undefined : screen.targetOf(node);
    if (shown === undefined || !target) continue;
    const label = screen.labelOf(node);
    const isTelling = /@|\d{4}/.test(label);
    fields.push({
      ...target,
      shown,
      field: {
        id: `field-${fields.length}`,
        label: isTelling ? '' : label.slice(0, longestLabel),
        type: typeOf(node.attributes, target, label),
        required: true,
      },
    });
  }
  // A form this long is no login, and half of it would not help.
  return fields.length > mostFields ? [] : fields;
}

const secret = /SecureTextField|password|passwd|passcode|otp|비밀번호|인증번호|パスワード|認証コード/i;
const email = /e-?mail|이메일|メール/i;
const phone = /phone|휴대폰|전화|電話/i;
/**
 * All that is said of a field for addresses alone. With any other word, in whatever language, it may take a phone number or
 * a name, too, and nobody could log in with that if an address was insisted on.
 */
const addressAlone =
  /^(?:e-?mail|add?resse?|your|enter|이메일|주소|입력|[을를]|해 ?주세요|하세요|メール|アドレス|を|入力|してください|[^\p{L}\p{N}])*$/iu;

function typeOf(
  attributes: Attributes,
  { className, selector }: FormTarget,
  label: string,
): DiscoveryInputField['type'] {
  if (attributes.password === 'true' || secret.test(`${className} ${selector} ${label}`)) return 'password';
  const words = `${selector} ${label}`;
  const isPhone = phone.test(words);
  if (email.test(words)) return !isPhone && addressAlone.test(label) ? 'email' : 'text';
  return isPhone ? 'tel' : 'text';
}

const logIn = /^(?:(?:log|sign)\s?in|로그인|ログイン)$/i;

function findButton(screen: AppScreen): FormTarget | null {
  if (!screen.isOfApp) return null;
  const buttons = screen.nodes.filter(
    (node) =>
      classOf(node).includes('Button') && screen.isVisible(node) && logIn.test(screen.captionOf(node)),
  );
  const [button, ...others] = buttons;
  return (button && others.length === 0 && screen.targetOf(button)) || null;
}
