import type { ComponentProps } from 'react';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { useSaveTestRecord } from '../../core/data/test-records/test-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SavedMemberSelect } from './saved-member-select.tsx';

type Props = Omit<
  ComponentProps<typeof SavedMemberSelect>,
  'projectId' | 'value' | 'onSave' | 'savedNotice'
> & {
  place: RecordPlace;
  /** None before anybody has recorded anything. */
  record: Pick<MilestoneTestcaseRecord, 'testerId' | 'updatedAt'> | undefined;
};

/** Says who tests a test case of a runner. */
export function RecordTesterSelect({ place, record, ...select }: Props) {
  const { t } = useTranslation();
  const { mutateAsync: save } = useSaveTestRecord({ errorFeedback: 'notification' });
  const { projectId, testRunnerId, testCaseId } = place;
  return (
    <SavedMemberSelect
      {...select}
      projectId={projectId}
      value={record?.testerId ?? null}
      onSave={(testerId) =>
        save({ projectId, testRunnerId, testCaseId, testerId, expectedUpdatedAt: record?.updatedAt })
      }
      savedNotice={{
        title: t('testRunners.testerUpdateSuccessTitle'),
        message: t('testRunners.testerUpdateSuccessMessage'),
      }}
    />
  );
}
