import { notifications } from '@mantine/notifications';
import { type Design, tagIdsOf } from '../../core/data/designs/design-records.ts';
import { useChangeDesignInPlace } from '../../core/data/designs/designs.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

export const hasTag = (design: Design, tagId: string) => tagIdsOf(design).includes(tagId);

/** Gives a tag to all of these designs, or takes it from them when every one has it. */
export function useTagToggle(projectId: string) {
  const { t } = useTranslation();
  const { mutateAsync: updateDesign } = useChangeDesignInPlace(projectId);

  return async (tagId: string, targets: readonly Design[]) => {
    const isRemoval = targets.every((design) => hasTag(design, tagId));
    const changed = targets.filter((design) => hasTag(design, tagId) === isRemoval);
    const writes = changed.map((seen) => {
      const others = tagIdsOf(seen).filter((id) => id !== tagId);
      const change = { tagIds: isRemoval ? others : [...others, tagId] };
      return updateDesign({ seen, change, suppressNotification: true });
    });
    const outcomes = await Promise.allSettled(writes);
    // What wasn't stored has been told.
    if (outcomes.some(({ status }) => status === 'rejected')) return;

    const count = targets.length;
    const single = isRemoval ? 'workspace.tags.removed' : 'workspace.tags.applied';
    const several = isRemoval ? 'workspace.tags.batchRemoved' : 'workspace.tags.batchApplied';
    const message = count > 1 ? t(several, { count }) : t(single);
    notifications.show({
      // Quick ticks would cover the page with notices of the same.
      id: `tags:${message}`,
      title: t('workspace.tags.successTitle'),
      message,
      color: 'green',
      autoClose: 2000,
    });
  };
}
