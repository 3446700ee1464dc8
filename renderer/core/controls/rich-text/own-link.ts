import Link from '@tiptap/extension-link';

/**
 * Links that are edited in the toolbar of their own editor. (The widget kit's extension opens the link form of
 * every editor on the page at once.)
 */
export const OwnLink = Link.extend({
  addKeyboardShortcuts() {
    return {
      'Mod-k': () => {
        const root = this.editor.view.dom.closest('.vostrel-shared-rich-text');
        root?.querySelector<HTMLElement>('[data-link-control]')?.click();
        return true;
      },
    };
  },
}).configure({ openOnClick: false });
