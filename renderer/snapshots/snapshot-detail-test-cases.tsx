/*
 * Puts the list of a snapshot's test cases beside the selected one. The caller owns the selection;
 * a click on a row changes it, and SelectedTestCase reads the full record for the new id. The
 * outer component calls the same query hook with the same ids, just to learn when the content is
 * there and can be scrolled to. The list itself needs no reading, as its entries come with the
 * snapshot.
 */
import { Alert, Badge, Card, Center, Group, Stack, Text, Title, UnstyledButton } from '@mantine/core';
import { IconListCheck } from '@tabler/icons-react';
import { useEffect, useRef } from 'react';
import type { ProjectSnapshot } from '../core/data/snapshots/snapshot-records.ts';
import { useSnapshotTestCase } from '../core/data/snapshots/snapshots.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { TestCaseTitle } from './saved-test-case-card.tsx';
import { SavedTestCaseRows } from './saved-test-case-rows.tsx';
import { SnapshotReading } from './snapshot-reading.tsx';
import { SnapshotStatusBadge } from './snapshot-status-badge.tsx';
import { SnapshotTestCaseContent } from './snapshot-test-case-content.tsx';

type Props = {
  projectId: string;
  snapshotId: string;
  testCases: ProjectSnapshot['testCases'];
  selectedTestCaseId: string | null;
  /**
   * Gets null when the selected row is clicked again: with "a" selected, a click on "a" clears the
   * selection and a click on "b" moves it. The buttons report this state through aria-pressed.
   */
  setSelectedTestCaseId: (id: string | null) => void;
};

/** The saved test cases, and beside them the selected one. */
export function SnapshotDetailTestCases(props: Props) {
  const { testCases, selectedTestCaseId, setSelectedTestCaseId } = props;
  const { t } = useTranslation();
  const content = useRef<HTMLElement>(null);
  // Needed for the scrolling below. Before the test case is read, the card has no more than a
  // placeholder in it, and its final height isn't known.
  const { isSuccess } = useSnapshotTestCase(props.projectId, props.snapshotId, selectedTestCaseId);
  // Where there is no room beside the list, it opens below.
  useEffect(() => {
    // Runs when the selection changes and again when its content arrives. With "nearest" the page
    // stays put if the card is already in full view, as it may be beside the list.
    if (selectedTestCaseId && isSuccess) content.current?.scrollIntoView({ block: 'nearest' });
  }, [selectedTestCaseId, isSuccess]);
  return (
    <div className="vostrel-snapshots__split">
      <Card component="section" withBorder radius="md">
        <Group gap="xs" mb="sm">
          <Title order={3} size="h5">
            {t('snapshots.testCases.title')}
          </Title>
          <Badge variant="light" color="gray">
            {testCases.length}
          </Badge>
        </Group>
        {testCases.length === 0 && (
          <Text size="sm" c="dimmed">
            {t('snapshots.detail.noTestCases')}
          </Text>
        )}
        <SavedTestCaseRows testCases={testCases} currentId={selectedTestCaseId}>
          {({ id, title, status }, tabIndex) => (
            <UnstyledButton
              className="vostrel-snapshots__case"
              tabIndex={tabIndex}
              aria-pressed={id === selectedTestCaseId}
              title={title}
              onClick={() => setSelectedTestCaseId(id === selectedTestCaseId ? null : id)}
            >
              <Text
                span
                size="sm"
                lineClamp={2}
                className="vostrel-snapshots__case-title"
                lang={writtenLanguage(title)}
              >
                {title}
              </Text>
              <SnapshotStatusBadge status={status} />
            </UnstyledButton>
          )}
        </SavedTestCaseRows>
      </Card>
      <Card
        ref={content}
        component="section"
        aria-label={t('snapshots.testCases.eyebrow')}
        withBorder
        radius="md"
        className="vostrel-snapshots__selected"
      >
        <SelectedTestCase {...props} />
      </Card>
    </div>
  );
}

/**
 * The order of the checks matters. The hook runs even when nothing is selected, so a missing
 * selection has to be dealt with before the state of the query is looked at; otherwise the hint to
 * select a test case would give way to a placeholder for reading.
 */
function SelectedTestCase({ projectId, snapshotId, selectedTestCaseId }: Props) {
  const { t } = useTranslation();
  const query = useSnapshotTestCase(projectId, snapshotId, selectedTestCaseId);
  if (!selectedTestCaseId) {
    return (
      <Center mih={200} c="dimmed">
        <Stack align="center" gap="xs">
          <IconListCheck size={32} aria-hidden />
          <Text size="sm">{t('snapshots.detail.selectTestCase')}</Text>
        </Stack>
      </Center>
    );
  }
  // A failure is reported here just when there is nothing to show. If a later read fails while
  // earlier data is still held, the test case stays in sight.
  if (query.isError && !query.data) {
    return (
      <Alert role="alert" color="red" title={t('common.error')}>
        {t('snapshots.testCases.loadError')}
      </Alert>
    );
  }
  // Errors without data have returned above, so what is left here is the wait for the first data.
  if (!query.data) return <SnapshotReading query={query} failure="snapshots.testCases.loadError" />;
  const { testCase } = query.data;
  return (
    <Stack gap="sm">
      <TestCaseTitle {...testCase} />
      <SnapshotTestCaseContent testCase={testCase} />
    </Stack>
  );
}
