import { notifications } from '@mantine/notifications';
import { useRef, useState } from 'react';
import { AppModal } from '../core/controls/dialogs/app-modal.tsx';
import {
  type DesignDeletion,
  useBulkDeleteDesigns,
  useBulkRemoveDesignImages,
  useDesignDeleteImpact,
} from '../core/data/designs/design-deletion.ts';
import type { Design } from '../core/data/designs/design-records.ts';
import type { MappingVersion } from '../core/data/version-tokens.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { statusOf } from '../core/transport/request-failure.ts';
import { DeleteDesignsDialog } from './delete-designs-dialog.tsx';

type Options = {
  projectId: string;
  designs: readonly Design[];
  /** Undefined until the designs are on screen. */
  version: MappingVersion | undefined;
  /** Reads the designs again; null when that failed. */
  reloadVersion: () => Promise<MappingVersion | null>;
  onDeleted: (designIds: readonly string[]) => void;
};

export function useDesignDeletion({ projectId, designs, version, reloadVersion, onDeleted }: Options) {
  const { t } = useTranslation();
  const impact = useDesignDeleteImpact(projectId);
  const items = useBulkDeleteDesigns(projectId);
  const images = useBulkRemoveDesignImages(projectId);
  const [question, setQuestion] = useState<DesignDeletion>();
  const [isOpen, setIsOpen] = useState(false);
  const isAsking = useRef(false);
  const isDeleting = items.isPending || images.isPending;
  const close = () => setIsOpen(false);

  async function count(designIds: string[], expectedVersion: MappingVersion): Promise<void> {
    const reply = await impact.mutateAsync(designIds);
    const { designGraphVersion: expectedDesignGraphVersion, impact: counted } = reply;
    setQuestion({ designIds, expectedVersion, expectedDesignGraphVersion, impact: counted });
  }

  async function ask(designIds: readonly string[]): Promise<void> {
    if (designIds.length === 0 || !version || isAsking.current) return;
    isAsking.current = true;
    try {
      await count([...designIds], version);
      setIsOpen(true);
    } catch {
      // The failure has been shown.
    } finally {
      isAsking.current = false;
    }
  }

  /** After a change by somebody else the dialog counts again, or every further attempt would be refused. */
  async function orCountAnew<Reply>(deletion: Promise<Reply>, designIds: string[]): Promise<Reply> {
    try {
      return await deletion;
    } catch (error) {
      if (statusOf(error) === 409) {
        const newest = await reloadVersion();
        if (newest) await count(designIds, newest);
      }
      throw error;
    }
  }

  function finish(kind: 'imagesOnlyComplete' | 'selectedComplete', deleted: number): void {
    notifications.show({
      title: t(`designs.delete.${kind}Title`),
      message: t(`designs.delete.${kind}`, { count: deleted }),
      color: 'green',
      autoClose: 2000,
    });
    close();
  }

  const ids = question?.designIds ?? [];
  const dialog = (
    <AppModal
      opened={isOpen}
      onClose={() => !isDeleting && close()}
      closeOnClickOutside={false}
      title={t(ids.length > 1 ? 'designs.delete.selectedTitle' : 'designs.delete.title')}
    >
      {question && (
        <DeleteDesignsDialog
          count={ids.length}
          imageCount={
            designs.filter(({ id, imageKey, imageUrl }) => ids.includes(id) && (imageKey || imageUrl)).length
          }
          impact={question.impact}
          onCancel={close}
          onDeleteImages={async () => {
            const { clearedCount } = await orCountAnew(images.mutateAsync(question), ids);
            finish('imagesOnlyComplete', clearedCount);
          }}
          onDeleteItems={async () => {
            const { deletedCount } = await orCountAnew(items.mutateAsync(question), ids);
            onDeleted(ids);
            finish('selectedComplete', deletedCount);
          }}
        />
      )}
    </AppModal>
  );
  return { ask, dialog, isBusy: impact.isPending || isDeleting };
}
