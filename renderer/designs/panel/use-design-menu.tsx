/*
 * Keeps track of which design's context menu is open and which design's tags are being edited, and
 * returns the elements for both. The canvas calls the returned open with a design, a place and the
 * element that was used, and that element is remembered for the focus. Only ids are held in state;
 * the designs are looked up in the current list at each render. The menu gives the focus back as
 * soon as it closes, whereas the dialog of tags waits until the graph has been read again, because
 * the opener may be gone by then.
 */
import type { XYPosition } from '@xyflow/react';
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { lazyDialog } from '../../core/controls/lazy-screen.tsx';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { useProjectTags } from '../../core/data/designs/tags.ts';
import type { OpenDesignMenu } from '../canvas/design-canvas-props.ts';
import { DesignContextMenu } from './design-context-menu.tsx';
import { useTagToggle } from './use-tag-toggle.ts';

/**
 * The dialog's code is loaded on demand, not together with the panel.
 */
const DesignTagsModal = lazyDialog(
  async () => (await import('../tags/design-tags-modal.tsx')).DesignTagsModal,
);

type Options = {
  projectId: string;
  designs: readonly Design[];
  selectedIds: readonly string[];
  tags: ReturnType<typeof useProjectTags>;
  canWrite: boolean;
  isGraphFetching: boolean;
  /** Takes the focus when the design that had it is gone. */
  tagFilter: RefObject<HTMLElement | null>;
  onEdit: (design: Design) => void;
  onDelete?: (designIds: readonly string[]) => void;
};

/** The menu of the design that it was opened for, and the dialog of tags that it leads to. */
export function useDesignMenu(options: Options) {
  const { projectId, designs, selectedIds, tags, canWrite, isGraphFetching } = options;
  const { tagFilter, onEdit, onDelete } = options;
  const [opened, setOpened] = useState<{ designId: string; anchor: XYPosition } | null>(null);
  const [taggedId, setTaggedId] = useState<string | null>(null);
  const [restoresFocus, setRestoresFocus] = useState(false);
  const opener = useRef<HTMLElement>(null);
  const toggleTag = useTagToggle(projectId);

  // It depends on nothing that changes, so the canvas gets the same function at each render.
  const open: OpenDesignMenu = useCallback(({ id }, anchor, element) => {
    opener.current = element;
    setOpened({ designId: id, anchor });
  }, []);
  const close = useCallback(() => setOpened(null), []);

  useEffect(() => {
    // All three must hold: a dialog was closed, none is open now and the graph is at rest. Until
    // then the wish stays in state, and the effect looks again when one of them changes.
    if (!restoresFocus || taggedId || isGraphFetching) return;
    const frame = requestAnimationFrame(() => {
      setRestoresFocus(false);
      // The graph may come late, when the user is elsewhere.
      if (!isFocusLost()) return;
      // The new graph may have dropped the design, for instance when its new tags no longer match
      // the filter. Its element is then out of the page and the tag filter takes the focus.
      if (opener.current?.isConnected) focusOpener(opener.current);
      else focusTagFilter(tagFilter.current);
    });
    return () => cancelAnimationFrame(frame);
  }, [restoresFocus, taggedId, isGraphFetching, tagFilter]);

  // When the design leaves the list or the right to write is lost, the menu goes away without a
  // call of close.
  const design = canWrite ? designs.find(({ id }) => id === opened?.designId) : undefined;
  const selected = designs.filter(({ id }) => selectedIds.includes(id));
  // With A and B selected, a menu on B has both as targets, but one on C has C alone. A tag is
  // toggled on all targets, while edit and delete are given just the design of the menu.
  const targets = design && (selected.includes(design) ? selected : [design]);

  const element = (
    <>
      {opened && design && targets && (
        <DesignContextMenu
          key={design.id}
          anchor={opened.anchor}
          targets={targets}
          tags={tags}
          onToggleTag={(tagId) => toggleTag(tagId, targets)}
          onEditTags={() => setTaggedId(design.id)}
          onEdit={() => onEdit(design)}
          onDelete={onDelete && (() => onDelete([design.id]))}
          onClose={() => {
            close();
            focusOpener(opener.current);
          }}
        />
      )}
      {taggedId && (
        <DesignTagsModal
          key={taggedId}
          projectId={projectId}
          designId={taggedId}
          opened
          onClose={() => {
            // Set together with the closing, so the effect sees both in the same render.
            setRestoresFocus(true);
            setTaggedId(null);
          }}
        />
      )}
    </>
  );
  return { open, close, designId: design?.id ?? null, element };
}

export function focusTagFilter(tagFilter: HTMLElement | null): void {
  tagFilter?.querySelector<HTMLElement>('button[aria-haspopup]')?.focus();
}

/** After a right click the opener is the design as a whole, which can't be focused; its first button can. */
function focusOpener(opener: HTMLElement | null): void {
  const control = opener?.matches('button, input, [tabindex]') ? opener : opener?.querySelector('button');
  control?.focus({ preventScroll: true });
}
