import { Plugin } from '@tiptap/pm/state';
import { type Editor, Extension, getHTMLFromFragment } from '@tiptap/react';

/** An empty line behind a final picture, list or quote, so that text can follow there. It isn't part of the text. */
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
  const { lastChild } = doc;
  const hasEndLine = lastChild?.attrs.isEndLine && lastChild.content.size === 0 && doc.childCount > 1;
  const end = doc.content.size - (hasEndLine ? lastChild.nodeSize : 0);
  return getHTMLFromFragment(doc.content.cut(0, end), schema);
}
