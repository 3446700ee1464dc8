const own = /[\\/](node_modules|shared|renderer[\\/](?!(web-local-)?consent)[\w-]+)[\\/]/;

/** What only the rich-text editor needs, which is loaded when somebody writes. */
const editor = /[\\/](rich-text|@?tiptap|prosemirror-[\w-]+)[\\/]/;

/**
 * The files that the main window's code is put into, in the order in which it needs them; each takes along what its
 * modules import, unless an earlier one has that. Left to the bundler they would be hundreds, most of them tiny, which
 * take longer to load than to run.
 */
export const pageChunks = [
  { name: 'start', tags: ['$initial' as const], test: own, priority: 3 },
  { name: 'window', test: /[\\/]signed-in-window\.tsx/, priority: 2 },
  { name: 'screens', test: (id: string) => own.test(id) && !editor.test(id), priority: 1 },
];
