import { shownText, type Toolkit } from '../ui-node.ts';
import { androidNode, innerNode } from './android-node.ts';

const view = 'android.view.View';
const textView = 'android.widget.TextView';

/** Jetpack Compose: nearly everything is a plain view, and the words stand in elements of their own. */
export const describeComposable: Toolkit = (node, app, children) => {
  const { kind, label, text, hint } = node;
  if (kind === 'screen')
    return androidNode('androidx.compose.ui.platform.ComposeView', node, app, {}, children);
  if (kind === 'text') return androidNode(textView, node, app, { text, 'content-desc': label }, children);
  if (kind === 'input') {
    const placeholder = text || !hint ? [] : [innerNode(textView, node, app, { text: hint })];
    return androidNode('android.widget.EditText', node, app, { text: shownText(node) }, placeholder);
  }
  const words = text ? [innerNode(textView, node, app, { text })] : [];
  const icon = label ? [innerNode(view, node, app, { 'content-desc': label })] : [];
  const stub = kind === 'button' ? [innerNode('android.widget.Button', node, app)] : [];
  return androidNode(view, node, app, {}, [...icon, ...words, ...children, ...stub]);
};
