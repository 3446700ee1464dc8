import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { AppTraits } from './app-traits.ts';
import type { ScreenNode } from './screen-node.ts';

/** The app in front, by whose traits its elements are described. */
export type AppOnScreen = {
  platform: MobilePlatform;
  appId: string;
  traits: AppTraits;
  /** Whether Android's driver was told to say what can be done with each element. */
  tellsActions: boolean;
};

export type Attributes = Record<string, string | number | boolean>;

/** An element as the platform's driver tells of it. One on the page may be described by several. */
export type UiNode = {
  /** None where the driver finds nothing by it. */
  ref?: string;
  /** What the page shows for it. */
  of: ScreenNode;
  type: string;
  attributes: Attributes;
  /** Attributes that are told when somebody asks for them, but not in the page source. */
  unlisted?: Attributes;
  /** A field that takes no text as it is; its driver reports success all the same. */
  losesText?: boolean;
  children: UiNode[];
};

/** Describes an element whose inner ones are described already. */
export type Toolkit = (node: ScreenNode, app: AppOnScreen, children: UiNode[]) => UiNode;

/** What a field shows of what was typed. */
export const shownText = ({ text, isSecret }: ScreenNode) => (isSecret ? '•'.repeat(text.length) : text);

/** All that a person reads on an element, each text by itself. */
export const wordsOf = ({ label, text, children }: ScreenNode): string[] =>
  [label || text, ...children.flatMap(wordsOf)].filter((words) => words);

/** Android measures in pixels, of which a point has two on this phone, and iOS in points. */
const unitsPerPoint = { android: 2, ios: 1 };

export function inUnits(
  { x, y, width, height }: ScreenNode['bounds'],
  { platform }: Pick<AppOnScreen, 'platform'>,
) {
  const scale = unitsPerPoint[platform];
  return { x: x * scale, y: y * scale, width: width * scale, height: height * scale };
}
