import { mergeAttributes, Node } from '@tiptap/react';
import { loadPicture } from './load-picture.ts';

/**
 * A picture in the editor. The saved text names the stored file; only the view uses the file's short-lived address.
 */
export const PictureNode = Node.create({
  name: 'image',
  group: 'block',
  draggable: true,

  addAttributes: () =>
    Object.fromEntries(['src', 'alt', 'title', 'width', 'height'].map((name) => [name, { default: null }])),

  parseHTML: () => [{ tag: 'img[src]' }],

  renderHTML: ({ HTMLAttributes }) => ['img', mergeAttributes(HTMLAttributes)],

  addNodeView:
    () =>
    ({ node }) => {
      const dom = document.createElement('img');
      const shown = new AbortController();
      dom.alt = node.attrs.alt ?? '';
      dom.title = node.attrs.title ?? '';
      for (const side of ['width', 'height']) if (node.attrs[side]) dom.setAttribute(side, node.attrs[side]);
      void loadPicture(dom, node.attrs.src, shown.signal);
      return { dom, destroy: () => shown.abort() };
    },
});
