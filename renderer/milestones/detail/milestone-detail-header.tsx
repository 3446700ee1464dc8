/*
 * Shows a milestone's title, description and status, with a button that opens its edit dialog. The
 * dialog is a sibling of the header and stays mounted, with the hook's state deciding whether it
 * is open. The reason for a refusal goes to the button, while the plain read-only flag goes to the
 * dialog, where it also reaches a form that is already open.
 */
import { Badge } from '@mantine/core';
import { IconPencil } from '@tabler/icons-react';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { useFormDialog } from '../use-form-dialog.ts';
import { MilestoneEditDialog } from './milestone-edit-dialog.tsx';

type Props = {
  milestone: Milestone;
  /** The user may not change the milestone. */
  readOnly: boolean;
  /** Why it can't be edited now; nothing when it can. */
  readOnlyReason: string | undefined;
  onBack: () => void;
};

/**
 * Typed as a full record, so a status added to MilestoneStatus won't compile until it has a colour
 * here.
 */
const statusColors: Record<MilestoneStatus, string> = {
  PENDING: 'violet',
  TESTING: 'blue',
  DONE: 'green',
  DROP: 'gray',
};

export function MilestoneDetailHeader({ milestone, readOnly, readOnlyReason, onBack }: Props) {
  const { t } = useTranslation();
  // The id in the name keeps the dialogs of different milestones apart.
  const edit = useFormDialog(`dialog of milestone ${milestone.id}`);
  const { title, description, status } = milestone;
  return (
    <>
      <DetailHeader
        className="vostrel-milestone-detail-header"
        title={title}
        description={description && <span lang={writtenLanguage(description)}>{description}</span>}
        badges={
          <Badge variant="light" color={statusColors[status]}>
            {t(MILESTONE_STATUS_KEYS[status])}
          </Badge>
        }
        onBack={onBack}
        actions={
          <RefusableButton
            variant="default"
            leftSection={<IconPencil size={16} aria-hidden />}
            refusal={readOnlyReason}
            onClick={() => edit.open()}
          >
            {t('common.edit')}
          </RefusableButton>
        }
      />
      <MilestoneEditDialog
        milestone={milestone}
        opened={edit.opened}
        formKey={edit.key}
        readOnly={readOnly}
        onClose={edit.close}
      />
    </>
  );
}
