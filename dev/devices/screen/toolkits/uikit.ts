import type { ScreenNode } from '../screen-node.ts';
import { shownText, type Toolkit, type UiNode, wordsOf } from '../ui-node.ts';

const types = {
  screen: 'XCUIElementTypeApplication',
  list: 'XCUIElementTypeScrollView',
  group: 'XCUIElementTypeOther',
  text: 'XCUIElementTypeStaticText',
  button: 'XCUIElementTypeButton',
  row: 'XCUIElementTypeCell',
  switch: 'XCUIElementTypeSwitch',
  input: 'XCUIElementTypeTextField',
};

/** An iPhone's elements. One without an identifier is named by its label, and so are the texts in it. */
export const describeIosElement: Toolkit = (node, app, children) => {
  const { ref, kind, id, text, hint, isSecret, isOn, isFocused, bounds } = node;
  const isNamed = app.traits.madeWith === 'views' || app.traits.hasTestIds;
  const label = labelOf(node, isNamed);
  const value = stateOf(node);
  const type = node.systemType ?? (isSecret ? 'XCUIElementTypeSecureTextField' : types[kind]);
  // Most cells are mere containers; whatever can be reached as a whole hides what it holds.
  const isWhole = kind === 'button' || kind === 'switch' || (kind === 'row' && isNamed);
  const isTab = kind === 'button' && isOn !== null;
  const inner = isWhole && text && !isTab ? [titleOf(node), ...children] : children;
  return {
    ref,
    of: node,
    type,
    attributes: {
      type,
      name: (isNamed && id) || label,
      label,
      ...(value && { value }),
      ...(hint && { placeholderValue: hint }),
      enabled: true,
      visible: true,
      accessible: isWhole || kind === 'input' || (kind === 'text' && !isNamed),
      ...bounds,
      ...(kind === 'screen' && { bundleId: app.appId }),
    },
    unlisted: { selected: isOn === true, focused: isFocused },
    children: isWhole ? inner.map(hide) : inner,
  };
};

function labelOf(node: ScreenNode, isNamed: boolean): string {
  const { kind, label, text } = node;
  if (kind === 'row' && !isNamed) return wordsOf(node)[0] ?? '';
  const isJoined = kind === 'button' || kind === 'switch' || kind === 'row';
  if (isJoined) return wordsOf(node).join(', ');
  return kind === 'input' ? label : label || text;
}

/** A switch has its state for a value, and so has a button while it is selected. */
function stateOf(node: ScreenNode): string {
  const { kind, text, hint, isOn } = node;
  if (kind === 'input') return shownText(node) || hint;
  if (kind === 'switch') return isOn ? '1' : '0';
  if (kind === 'text') return text;
  return isOn ? '1' : '';
}

function titleOf(button: ScreenNode): UiNode {
  const { ref, text, bounds } = button;
  const type = types.text;
  const attributes = { type, name: text, label: text, value: text, enabled: true, visible: true, ...bounds };
  return { ref: `${ref}.title`, of: button, type, attributes, children: [] };
}

const hide = (node: UiNode): UiNode => ({ ...node, attributes: { ...node.attributes, accessible: false } });
