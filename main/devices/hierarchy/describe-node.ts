import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { SourceNode } from './walk-source.ts';

/** What a node says of itself, in the same words for both platforms. */
export type UiNode = Pick<
  UiElement,
  | 'className'
  | 'resourceId'
  | 'accessibilityId'
  | 'text'
  | 'clickable'
  | 'enabled'
  | 'editable'
  | 'scrollable'
> & {
  bounds?: UiElement['bounds'];
  isVisible: boolean;
};

export function describeNode({ name, attributes }: SourceNode, platform: MobilePlatform): UiNode {
  const className = attributes.class || attributes.type || name;
  const describe = platform === 'ios' ? describeIosNode : describeAndroidNode;
  const node = describe(attributes, className);
  const editable = node.editable || /^true$/i.test(attributes.editable ?? '');
  return {
    ...node,
    className,
    enabled: attributes.enabled === 'true',
    editable,
    // Whatever somebody typed stays on the device.
    text: editable ? undefined : node.text || undefined,
  };
}

type Described = Omit<UiNode, 'className' | 'enabled'>;
type Attributes = SourceNode['attributes'];

function describeAndroidNode(attributes: Attributes, className: string): Described {
  return {
    resourceId: attributes['resource-id'] || undefined,
    accessibilityId: attributes['content-desc'] || undefined,
    text: attributes.text,
    clickable: attributes.clickable === 'true',
    editable: /EditText/i.test(className),
    scrollable: attributes.scrollable === 'true',
    bounds: readAndroidBounds(attributes.bounds),
    isVisible: true,
  };
}

const scrollableIosClass = /^XCUIElementType(?:ScrollView|Table|CollectionView)$/;

function describeIosNode(attributes: Attributes, className: string): Described {
  return {
    resourceId: undefined,
    accessibilityId: attributes.name || undefined,
    text: attributes.label,
    clickable: attributes.clickable === 'true' || attributes.accessible === 'true',
    editable: /TextField|TextView/i.test(className),
    scrollable: scrollableIosClass.test(className),
    bounds: readIosBounds(attributes),
    isVisible: attributes.visible !== 'false',
  };
}

function readAndroidBounds(text = ''): UiElement['bounds'] | undefined {
  const corners = /^\[(-?\d+),(-?\d+)\]\[(-?\d+),(-?\d+)\]$/.exec(text);
  if (!corners) return undefined;
  const [, left, top, right, bottom] = corners;
  const x = Number(left);
  const y = Number(top);
  return { x, y, width: Number(right) - x, height: Number(bottom) - y };
}

function readIosBounds({ x, y, width, height }: Attributes): UiElement['bounds'] | undefined {
  if (!x?.trim() || !y?.trim() || !width?.trim() || !height?.trim()) return undefined;
  return { x: Number(x), y: Number(y), width: Number(width), height: Number(height) };
}
