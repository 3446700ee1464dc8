import { Plugin } from '@tiptap/pm/state';
import { Transform } from '@tiptap/pm/transform';
import { type Editor, Extension, getHTMLFromFragment } from '@tiptap/react';

/** An empty line at the end, behind a picture, a list or a quote, so that text can follow. It is no part of the text. */
export const EndLine = Extension.create({
  name: 'endLine',
  addGlobalAttributes: () => [
    {
      types: ['paragraph'],
      attributes: {
        isEndLine: { default: false, rendered: false, keepOnSplit: false, parseHTML: () => false },
      },
    },
  ],
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction: (_transactions, _before, { doc, schema, tr }) =>
        doc.lastChild?.type === schema.nodes.paragraph
          ? undefined
          : tr.insert(doc.content.size, schema.nodes.paragraph?.create({ isEndLine: true }) ?? []),
    }),
  ],
});

/** The text as it is stored. */
export function writtenHtml({ state: { doc }, schema }: Editor): string {
  const written = new Transform(doc);
  doc.descendants((node, position, parent) => {
    const isUnused = node.attrs.isEndLine && node.content.size === 0 && node === parent?.lastChild;
    const start = written.mapping.map(position);
    if (isUnused && parent.childCount > 1) written.delete(start, start + node.nodeSize);
  });
  return getHTMLFromFragment(written.doc.content, schema);
}
