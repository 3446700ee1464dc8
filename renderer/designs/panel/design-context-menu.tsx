/*
 * Renders the menu of a design at a given point of the window, with a submenu for tags and items
 * to edit and to delete. The menu is mounted already open, so the caller shows it by rendering it
 * and takes it away in `onClose`. Beyond the open state of the submenu it holds nothing itself:
 * what is chosen goes out through the callbacks. The tag props pass through untouched to
 * `TagItems`, which works out each tag's state from the targets.
 */
import { Menu, Portal, Text } from '@mantine/core';
import { IconMinus, IconPencil, IconTag, IconTrash } from '@tabler/icons-react';
import type { XYPosition } from '@xyflow/react';
import { useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { useProjectTags } from '../../core/data/designs/tags.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { hasTag } from './use-tag-toggle.ts';

type Props = {
  /**
   * Measured from the top left corner of the window, as the element that the menu hangs on has a
   * fixed position.
   */
  anchor: XYPosition;
  /** The designs that tags are given to. */
  targets: readonly Design[];
  tags: ReturnType<typeof useProjectTags>;
  onToggleTag: (tagId: string) => void;
  onEditTags: () => void;
  onEdit: () => void;
  /**
   * Without it the delete item stays in the menu but is disabled.
   */
  onDelete?: () => void;
  onClose: () => void;
};

const pointerEvents = ['mousedown', 'touchstart'];

/** The menu of a design on the canvas, at the place where the pointer or a key has opened it. */
export function DesignContextMenu({ anchor, onEdit, onDelete, onClose, ...tagging }: Props) {
  const { t } = useTranslation();
  // Held here and not left to the submenu, as a click on its target opens it too and the items
  // beside it close it.
  const [areTagsOpen, setAreTagsOpen] = useState(false);
  const closeTags = () => setAreTagsOpen(false);
  // Keeps 240 pixels free to the right: in a window 1000 wide an anchor at 950 moves to 760, and
  // one at 5 moves to 12. The outer `Math.max` wins in a very narrow window, so the left edge
  // stays in view.
  const left = Math.max(12, Math.min(anchor.x, window.innerWidth - 240));
  // The same with 180 pixels below: in a window 800 high an anchor at 700 moves to 620.
  const top = Math.max(12, Math.min(anchor.y, window.innerHeight - 180));
  return (
    <Menu
      opened
      onClose={onClose}
      // Pointers only, as the key press that opens the menu would close it again at once.
      clickOutsideEvents={pointerEvents}
      position="bottom-start"
      shadow="md"
      returnFocus={false}
    >
      <Portal>
        <Menu.Target>
          <span style={{ position: 'fixed', left, top, width: 1, height: 1 }} />
        </Menu.Target>
      </Portal>
      <Menu.Dropdown data-design-selection-preserve>
        <Menu.Sub opened={areTagsOpen} onChange={setAreTagsOpen} openDelay={80} closeDelay={150} offset={4}>
          <Menu.Sub.Target>
            <Menu.Sub.Item
              leftSection={<IconTag size={16} aria-hidden />}
              closeMenuOnClick={false}
              onClick={() => setAreTagsOpen(true)}
            >
              {t('workspace.tags.edit')}
            </Menu.Sub.Item>
          </Menu.Sub.Target>
          <Menu.Sub.Dropdown
            mah={300}
            miw={160}
            style={{ overflowY: 'auto' }}
            data-design-selection-preserve
            onMouseDown={(event) => event.stopPropagation()}
          >
            <TagItems {...tagging} />
          </Menu.Sub.Dropdown>
        </Menu.Sub>
        <Menu.Item
          leftSection={<IconPencil size={16} aria-hidden />}
          onMouseEnter={closeTags}
          onClick={onEdit}
        >
          {t('designs.edit.title')}
        </Menu.Item>
        <Menu.Item
          color="red"
          leftSection={<IconTrash size={16} aria-hidden />}
          disabled={!onDelete}
          onMouseEnter={closeTags}
          onClick={onDelete}
        >
          {t('designs.delete.title')}
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}

function TagItems({
  targets,
  tags,
  onToggleTag,
  onEditTags,
}: Pick<Props, 'targets' | 'tags' | 'onToggleTag' | 'onEditTags'>) {
  const { t } = useTranslation();
  // A failure takes precedence over tags that were read earlier, so retry is offered instead of
  // the list. Without a failure, missing `data` means that the tags are still loading, and an
  // empty array that the project has none.
  const { data, isError, isFetching, refetch } = tags;
  return (
    <>
      <Menu.Item onClick={onEditTags}>{t('workspace.tags.directEdit')}</Menu.Item>
      <Menu.Divider />
      {isError && (
        <>
          <Menu.Label>{t('workspace.tags.loadError')}</Menu.Label>
          <Menu.Item closeMenuOnClick={false} disabled={isFetching} onClick={() => refetch()}>
            {t(isFetching ? 'common.loading' : 'common.retry')}
          </Menu.Item>
        </>
      )}
      {!isError && !data?.length && (
        <Text size="sm" c="dimmed" px="sm" py={6}>
          {t(data ? 'workspace.tags.empty' : 'common.loading')}
        </Text>
      )}
      {!isError &&
        data?.map(({ id, name }) => {
          // With three targets of which one has the tag, the count is 1 and the box shows a minus
          // and reads as mixed. With all three it is plainly checked, and with none it is
          // unchecked.
          const count = targets.filter((design) => hasTag(design, id)).length;
          const isPartial = count > 0 && count < targets.length;
          return (
            <Menu.CheckboxItem
              key={id}
              checked={count > 0}
              aria-checked={isPartial ? 'mixed' : count > 0}
              checkIcon={isPartial ? <IconMinus size={14} aria-hidden /> : undefined}
              onChange={() => onToggleTag(id)}
            >
              {name}
            </Menu.CheckboxItem>
          );
        })}
    </>
  );
}
