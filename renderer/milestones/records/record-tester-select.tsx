/*
 * Connects the member select to the tester of a record. The current tester's id is the value, and
 * a choice is sent through useAssignTester together with the record as it was seen, or untested
 * when there is none yet. A tester without a name is shown by email, and failing that as an
 * unknown user.
 */
import type { ComponentProps } from 'react';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { untested } from '../../core/data/test-records/change-test-record.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { useAssignTester } from '../../core/data/test-records/test-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SavedMemberSelect } from './saved-member-select.tsx';
import { useMemberName } from './use-member-name.ts';

/**
 * The omitted props are set by this component. Whatever else a caller passes, such as a label, is
 * spread first, so it can't replace them.
 */
type Props = Omit<
  ComponentProps<typeof SavedMemberSelect>,
  'projectId' | 'value' | 'onSave' | 'savedNotice'
> & {
  place: RecordPlace;
  /** None before anybody has recorded anything. */
  record: MilestoneTestcaseRecord | undefined;
  testCaseTitle: string;
};

/** Says who tests a test case of a runner. */
export function RecordTesterSelect({ place, record, testCaseTitle, ...select }: Props) {
  const { t } = useTranslation();
  const { mutateAsync: assign } = useAssignTester(testCaseTitle, useMemberName(place.projectId));
  return (
    <SavedMemberSelect
      {...select}
      projectId={place.projectId}
      value={record?.testerId ?? null}
      formerName={record?.tester?.name || record?.tester?.email || t('common.unknownUser')}
      onSave={(testerId) => assign({ place, seen: record ?? untested, change: { testerId } })}
      savedNotice={{
        title: t('testRunners.testerUpdateSuccessTitle'),
        message: t('testRunners.testerUpdateSuccessMessage'),
      }}
    />
  );
}
