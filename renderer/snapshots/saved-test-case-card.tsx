/*
 * Shows a saved test case as a card whose icon either follows a link or calls a handler. The card
 * hands the whole record to SnapshotTestCaseContent and its titles to TestCaseTitle, which is
 * exported for use without the card.
 */
import { ActionIcon, Card, Group, Stack, Text, Title, Tooltip } from '@mantine/core';
import { IconExternalLink } from '@tabler/icons-react';
import type { SnapshotTestCase } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { SnapshotTestCaseContent } from './snapshot-test-case-content.tsx';

type Props = {
  testCase: SnapshotTestCase;
  /** The path of the test case's page. */
  path: string;
  /** Called instead of opening that page. */
  onOpen?: () => void;
};

/**
 * The label of the icon is the same on every card, so the title of the test case is added to it
 * for screen readers.
 */
export function SavedTestCaseCard({ testCase, path, onOpen }: Props) {
  const { t } = useTranslation();
  const label = t('snapshots.testCases.openDetail');
  return (
    <Card withBorder radius="md">
      <Stack gap="sm">
        <Group justify="space-between" align="flex-start" wrap="nowrap">
          <TestCaseTitle {...testCase} />
          <Tooltip label={label}>
            <ActionIcon
              component="a"
              href={path}
              target="_blank"
              rel="noopener noreferrer"
              variant="subtle"
              color="gray"
              aria-label={`${label}: ${testCase.title}`}
              onClick={(event) => {
                // Without a handler the browser follows the link and opens the page in a new tab.
                // With one, the default has to be prevented, or the page would open as well.
                if (!onOpen) return;
                event.preventDefault();
                onOpen();
              }}
            >
              <IconExternalLink size={16} aria-hidden />
            </ActionIcon>
          </Tooltip>
        </Group>
        <SnapshotTestCaseContent testCase={testCase} />
      </Stack>
    </Card>
  );
}

/**
 * The heading is of level 4, as it stands below section titles of level 3. A missing or empty
 * section title leaves no blank line.
 */
export function TestCaseTitle({ title, sectionTitle }: Pick<SnapshotTestCase, 'title' | 'sectionTitle'>) {
  return (
    <div className="vostrel-snapshots__text">
      <Title order={4} size="h5" lang={writtenLanguage(title)}>
        {title}
      </Title>
      {sectionTitle && (
        <Text size="xs" c="dimmed" lang={writtenLanguage(sectionTitle)}>
          {sectionTitle}
        </Text>
      )}
    </div>
  );
}
