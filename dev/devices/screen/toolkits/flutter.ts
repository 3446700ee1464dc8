import { shownText, type Toolkit, wordsOf } from '../ui-node.ts';
import { androidNode } from './android-node.ts';

const view = 'android.view.View';
const classes = {
  screen: view,
  list: 'android.widget.ScrollView',
  group: view,
  text: view,
  button: 'android.widget.Button',
  row: view,
  switch: 'android.widget.Switch',
  input: 'android.widget.EditText',
};

/** Flutter: words are descriptions, and what can be tapped swallows all that it holds. */
export const describeWidget: Toolkit = (node, app, children) => {
  const { kind, hint, isFocused } = node;
  const type = classes[kind];
  if (kind === 'input') {
    const actions = app.tellsActions && !isFocused && { actions: 'ACTION_CLICK' };
    const field = androidNode(type, node, app, { text: shownText(node), ...(hint && { hint }), ...actions });
    return { ...field, losesText: !isFocused };
  }
  if (kind === 'screen' || kind === 'list' || kind === 'group')
    return androidNode(type, node, app, {}, children);
  return androidNode(type, node, app, { 'content-desc': wordsOf(node).join('\n') });
};
