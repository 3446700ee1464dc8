import type { ScreenNode } from '../screen-node.ts';
import { type AppOnScreen, type Attributes, inUnits, type UiNode } from '../ui-node.ts';

const touchable = new Set<ScreenNode['kind']>(['button', 'row', 'switch', 'input']);

/** What all toolkits tell of an element, with what one of them tells besides. */
export function androidNode(
  type: string,
  node: ScreenNode,
  app: AppOnScreen,
  told: Attributes = {},
  children: UiNode[] = [],
): UiNode {
  const { ref, kind, isSecret, isOn, isFocused, bounds } = node;
  const { x, y, width, height } = inUnits(bounds, app);
  return {
    ref,
    of: node,
    type,
    attributes: {
      package: app.appId,
      class: type,
      text: '',
      'resource-id': app.traits.hasTestIds ? node.id : '',
      'content-desc': '',
      checkable: kind === 'switch',
      checked: kind === 'switch' && isOn === true,
      clickable: touchable.has(kind),
      enabled: true,
      focused: isFocused,
      scrollable: kind === 'list',
      password: isSecret,
      selected: kind !== 'switch' && isOn === true,
      bounds: `[${x},${y}][${x + width},${y + height}]`,
      displayed: true,
      ...(app.tellsActions && {
        actions: kind === 'input' ? 'ACTION_CLICK,ACTION_SET_TEXT' : 'ACTION_CLICK',
      }),
      ...told,
    },
    children,
  };
}

/** A part of what the page shows as one element: it has neither a name nor anything to tap. */
export function innerNode(type: string, whole: ScreenNode, app: AppOnScreen, told: Attributes = {}): UiNode {
  const plain = { kind: 'text', id: '', isSecret: false, isOn: null, isFocused: false } as const;
  const part = { ...whole, ...plain, ref: `${whole.ref}.${type}` };
  return { ...androidNode(type, part, app, told), of: whole };
}
