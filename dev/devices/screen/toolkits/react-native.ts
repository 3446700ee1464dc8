import { shownText, type Toolkit, wordsOf } from '../ui-node.ts';
import { androidNode, innerNode } from './android-node.ts';

const group = 'android.view.ViewGroup';
const textView = 'android.widget.TextView';

/** React Native: what can be tapped is described by all words in it. */
export const describeReactElement: Toolkit = (node, app, children) => {
  const { kind, label, text, hint } = node;
  if (kind === 'text') return androidNode(textView, node, app, { text, 'content-desc': label }, children);
  if (kind === 'input') {
    const hinted = hint && { hint, 'showing-hint': !text };
    return androidNode('android.widget.EditText', node, app, { text: shownText(node) || hint, ...hinted });
  }
  if (kind === 'list') return androidNode('android.widget.ScrollView', node, app, {}, children);
  if (kind === 'screen' || kind === 'group') return androidNode(group, node, app, {}, children);
  const words = text ? [innerNode(textView, node, app, { text })] : [];
  const told = { 'content-desc': wordsOf(node).join(', ') };
  return androidNode(group, node, app, told, [...words, ...children]);
};
