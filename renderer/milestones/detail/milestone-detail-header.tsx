import { Badge } from '@mantine/core';
import { IconPencil } from '@tabler/icons-react';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS, type MilestoneUpdatePayload } from '../../core/data/milestones/milestones.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { MilestoneEditDialog } from './milestone-edit-dialog.tsx';
import { useMilestoneEdit } from './use-milestone-edit.ts';

type Props = {
  milestone: Milestone;
  readOnly?: boolean;
  /** Why the milestone can't be edited. */
  readOnlyReason?: string;
  /** Tells of a failure by itself. */
  onSave: (payload: MilestoneUpdatePayload) => Promise<unknown>;
  onBack: () => void;
  isPending?: boolean;
};

const statusColors: Record<MilestoneStatus, string> = {
  PENDING: 'violet',
  TESTING: 'blue',
  DONE: 'green',
  DROP: 'gray',
};

export function MilestoneDetailHeader(props: Props) {
  const { milestone, readOnly = false, readOnlyReason, onSave, onBack, isPending = false } = props;
  const { t } = useTranslation();
  const edit = useMilestoneEdit(milestone, onSave);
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
            refusal={readOnly ? readOnlyReason : undefined}
            onClick={edit.open}
          >
            {t('common.edit')}
          </RefusableButton>
        }
      />
      <MilestoneEditDialog milestone={milestone} edit={edit} isPending={isPending} readOnly={readOnly} />
    </>
  );
}
