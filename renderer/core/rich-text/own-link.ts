import Link from '@tiptap/extension-link';
import { Plugin } from '@tiptap/pm/state';
import { completeAddress, isFullAddress, isHarmlessAddress, isOnOwnDisk } from './link-address.ts';
import { linkAddresses } from './link-addresses.ts';

/**
 * Links that are edited in the toolbar of their own editor. (The widget kit's extension opens the link form of
 * every editor on the page at once.)
 */
export const OwnLink = Link.extend({
  addAttributes() {
    const { class: _, ...attributes } = this.parent?.() ?? {};
    return attributes;
  },

  // A stored link keeps its own target, or none.
  parseHTML: () => [
    {
      tag: 'a[href]',
      getAttrs: (link) => isHarmlessAddress(link.getAttribute('href') ?? '') && { target: null, rel: null },
    },
  ],

  addCommands() {
    const commands = this.parent?.() ?? {};
    return {
      ...commands,
      setLink: (link) => (props) => {
        const href = completeAddress(link.href);
        return !isOnOwnDisk(href) && Boolean(commands.setLink?.({ ...link, href })(props));
      },
    };
  },

  // The original rules search a pasted text again for each address in it.
  addPasteRules: () => [],

  addProseMirrorPlugins() {
    const plugin = new Plugin({ props: { transformPasted: (slice) => linkAddresses(slice, this.type) } });
    return [...(this.parent?.() ?? []), plugin];
  },

  addKeyboardShortcuts() {
    return {
      'Mod-k': () => {
        const root = this.editor.view.dom.closest('.vostrel-shared-rich-text');
        root?.querySelector<HTMLElement>('[data-link-control]')?.click();
        return true;
      },
    };
  },
}).configure({
  openOnClick: false,
  defaultProtocol: 'https',
  isAllowedUri: isHarmlessAddress,
  shouldAutoLink: isFullAddress,
});
