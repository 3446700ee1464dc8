import { shownText, type Toolkit } from '../ui-node.ts';
import { androidNode } from './android-node.ts';

const classes = {
  screen: 'android.widget.FrameLayout',
  list: 'android.widget.ScrollView',
  group: 'android.view.ViewGroup',
  text: 'android.widget.TextView',
  button: 'android.widget.Button',
  row: 'android.view.ViewGroup',
  switch: 'android.widget.Switch',
  input: 'android.widget.EditText',
};

/** Android's classic views: everything has an id of its own. */
export const describeView: Toolkit = (node, app, children) => {
  const { kind, id, label, text, hint } = node;
  const told = {
    text: shownText(node) || hint,
    'resource-id': id && `${app.appId}:id/${id}`,
    'content-desc': label,
    ...(hint && { hint, 'showing-hint': !text }),
  };
  return androidNode(classes[kind], node, app, told, children);
};
