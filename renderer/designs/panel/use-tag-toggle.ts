import { notifications } from '@mantine/notifications';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { changeRecord, editViews } from '../../core/data/cached-views.ts';
import {
  designGraphSnapshotKeys,
  designKeys,
  mappingSnapshotKeys,
} from '../../core/data/designs/design-keys.ts';
import type { Design, DesignWritten } from '../../core/data/designs/design-records.ts';
import type { useUpdateDesign } from '../../core/data/designs/designs.ts';
import type { Tag } from '../../core/data/designs/tags.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Options = {
  projectId: string;
  tags: readonly Tag[] | undefined;
  updateDesign: ReturnType<typeof useUpdateDesign>['mutateAsync'];
};

export const hasTag = (design: Design, tagId: string) => design.tags.some(({ id }) => id === tagId);

/** Gives a tag to all of these designs, or takes it from them when every one has it. */
export function useTagToggle({ projectId, tags, updateDesign }: Options) {
  const client = useQueryClient();
  const { t } = useTranslation();
  const [lastWrites] = useState(() => new Map<string, Promise<DesignWritten | undefined>>());

  const show = (changed: readonly Design[]) => {
    const edit = (designs: Design[]) =>
      changed.reduce(
        (shown, { id, tags: next }) => changeRecord(shown, id, (design) => ({ ...design, tags: next })),
        designs,
      );
    for (const prefix of [mappingSnapshotKeys.project(projectId), designGraphSnapshotKeys.project(projectId)])
      editViews<{ designs: Design[] }>(client, prefix, (view) => ({ ...view, designs: edit(view.designs) }));
    editViews<{ data?: Design[] }>(client, designKeys.lists(projectId), (page) =>
      Array.isArray(page.data) ? { ...page, data: edit(page.data) } : page,
    );
  };

  return async (tagId: string, targets: readonly Design[]) => {
    if (targets.length === 0) return;
    const tag = { id: tagId, name: tags?.find(({ id }) => id === tagId)?.name ?? tagId };
    const isRemoval = targets.every((design) => hasTag(design, tagId));
    const changed = targets.map((design) => {
      if (isRemoval) return { ...design, tags: design.tags.filter(({ id }) => id !== tagId) };
      return hasTag(design, tagId) ? design : { ...design, tags: [...design.tags, tag] };
    });

    try {
      for (const [index, design] of changed.entries()) {
        // The answer to the previous write has taken the change off the designs that are still to be written.
        show(changed.slice(index));
        const former = lastWrites.get(design.id);
        const write = (async () => {
          const stored = await former?.catch(() => undefined);
          const payload = {
            tagIds: design.tags.map(({ id }) => id).toSorted(),
            expectedUpdatedAt: stored?.updatedAt ?? design.updatedAt,
          };
          return updateDesign({ id: design.id, payload, suppressNotification: true });
        })();
        lastWrites.set(design.id, write);
        await write;
      }
    } catch {
      // The write has shown its failure, and the stored tags are being read again.
      return;
    }
    const count = targets.length;
    const single = isRemoval ? 'workspace.tags.removed' : 'workspace.tags.applied';
    const several = isRemoval ? 'workspace.tags.batchRemoved' : 'workspace.tags.batchApplied';
    notifications.show({
      title: t('workspace.tags.successTitle'),
      message: count > 1 ? t(several, { count }) : t(single),
      color: 'green',
      autoClose: 2000,
    });
  };
}
