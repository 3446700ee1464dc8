/*
 * Shows the status and the tester of a test case's record on one card and lets both be changed.
 * The tester is chosen in place through RecordTesterSelect, while the status button opens
 * RecordStatusModal, whose opening and form key come from useFormDialog. The same place and record
 * go to both, so they work on the same test. readOnly disables the button and the select, but it
 * doesn't close a dialog that is already open: the modal is told of it and its form stops
 * accepting changes.
 */
import { Badge, Button, Group, Paper, Title } from '@mantine/core';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { recordStatusLabelKey } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useFormDialog } from '../use-form-dialog.ts';
import { RecordStatusModal } from './record-status-modal.tsx';
import { RecordTesterSelect } from './record-tester-select.tsx';
import './test-record.css';

/** Here a test that still has to be done stands out. */
const statusColors = { SUCCESS: 'green', FAIL: 'red', PENDING: 'orange' };

type Props = {
  place: RecordPlace;
  /** None before anybody has recorded anything. */
  record: MilestoneTestcaseRecord | undefined;
  testCaseTitle: string;
  readOnly: boolean;
};

/** The overall status of a record and who tests it. */
export function RecordSettings({ place, record, testCaseTitle, readOnly }: Props) {
  const { t } = useTranslation();
  // dialog.key goes to the modal as formKey, where it is the React key of the form; a new key
  // therefore starts a fresh form.
  const dialog = useFormDialog('status dialog of a test case');
  // With no record the status counts as PENDING, so the button and the badge are orange and the
  // badge bears the label of PENDING.
  const { status = 'PENDING' } = record ?? {};

  return (
    <Paper withBorder p="md" className="vostrel-test-record__card">
      <Title order={3} size="h5">
        {t('milestones.testStatusSettings')}
      </Title>
      <div className="vostrel-test-record__settings">
        <div>
          <div className="vostrel-testcase-detail-view__label">{t('testRunners.status')}</div>
          <Group gap="sm">
            <Button
              variant="light"
              color={statusColors[status]}
              disabled={readOnly}
              onClick={() => dialog.open()}
            >
              {t('testRunners.changeStatus')}
            </Button>
            <Badge variant="filled" size="lg" autoContrast color={statusColors[status]}>
              {t(recordStatusLabelKey(status))}
            </Badge>
          </Group>
        </div>
        <RecordTesterSelect
          place={place}
          record={record}
          testCaseTitle={testCaseTitle}
          classNames={{ label: 'vostrel-testcase-detail-view__label' }}
          label={t('milestones.assignedTester')}
          placeholder={t('milestones.assigneeSelect')}
          maw={280}
          maxDropdownHeight={320}
          disabled={readOnly}
        />
      </div>
      <RecordStatusModal
        opened={dialog.opened}
        formKey={dialog.key}
        place={place}
        record={record}
        testCaseTitle={testCaseTitle}
        readOnly={readOnly}
        onClose={dialog.close}
      />
    </Paper>
  );
}
