/*
 * Shows the dialog that creates a snapshot and sends the request for it. The form delivers a
 * title, and `save` joins it with the revision, the visible designs and the filter into one scope.
 * That goes through `creation.send`, which calls the mutation. On success come the notice,
 * `onCreated` and `onClose`, in this order.
 */
import { notifications } from '@mantine/notifications';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { DesignTagFilter } from '../../core/data/designs/design-tag-filter.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { useCreateSnapshot } from '../../core/data/snapshots/snapshots.ts';
import type { WorkspaceRevision } from '../../core/data/version-tokens.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SnapshotCreateForm } from './snapshot-create-form.tsx';

type Props = {
  projectId: string;
  filter?: DesignTagFilter;
  visibleDesignIds: readonly string[];
  /**
   * Just these three fields are sent, even if the caller passes whole designs.
   */
  expectedDesignImages: readonly Pick<Design, 'id' | 'imageKey' | 'imageUrl'>[];
  workspaceRevision?: WorkspaceRevision;
  /** Whether the whole graph has been read. */
  isScopeKnown: boolean;
  opened: boolean;
  onClose: () => void;
  onCreated?: () => void;
};

/** Saves what the filtered workspace shows. It stays mounted, as a save that failed is repeated under its key. */
export function SnapshotCreateModal(props: Props) {
  const { projectId, filter, visibleDesignIds, expectedDesignImages, workspaceRevision } = props;
  const { opened, onClose, onCreated } = props;
  const { t } = useTranslation();
  const { mutateAsync, isPending } = useCreateSnapshot(projectId, filter);
  const creation = useRepeatableCreate();
  // Without a revision the scope counts as unknown, even if the graph has been read, as the
  // request has to name the revision it expects.
  const isScopeKnown = props.isScopeKnown && Boolean(workspaceRevision);
  // A snapshot needs at least one tag and one visible design; otherwise the submit button is
  // disabled.
  const isScopeReady = isScopeKnown && Boolean(filter?.tagIds?.length) && visibleDesignIds.length > 0;

  async function save(title: string): Promise<void> {
    // The button is disabled in this case already; the check also tells TypeScript that the
    // revision is there.
    if (!isScopeReady || !workspaceRevision) return;
    // Ids and images are sorted so that the same designs in another order give the same scope, and
    // a repeated save counts as the same one. `toSorted` leaves the caller's array as it is, and
    // `sort` works on the new array that `map` has made.
    const scope = {
      title,
      expectedWorkspaceRevision: workspaceRevision,
      visibleDesignIds: visibleDesignIds.toSorted(),
      expectedDesignImages: expectedDesignImages
        .map(({ id, imageKey, imageUrl }) => ({ id, imageKey, imageUrl }))
        .sort((a, b) => a.id.localeCompare(b.id)),
      filter,
    };
    // If this rejects, nothing below runs: the dialog stays open with its title, and the form
    // learns of the failure through the promise.
    const { version } = await creation.send(scope, mutateAsync);
    notifications.show({
      color: 'violet',
      title: t('snapshots.create.successTitle'),
      message: t('snapshots.create.successMessage', { version }),
    });
    onCreated?.();
    onClose();
  }

  return (
    <FormDialog
      className="vostrel-snapshot-create"
      opened={opened}
      onClose={onClose}
      isBusy={isPending}
      centered
      size="lg"
      title={t('snapshots.create.title')}
    >
      <SnapshotCreateForm
        projectId={projectId}
        isScopeKnown={isScopeKnown}
        isScopeReady={isScopeReady}
        onSave={save}
        onCancel={onClose}
      />
    </FormDialog>
  );
}
