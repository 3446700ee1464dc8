/*
 * Shows the current text and facts of a test case on a card, with a button that leads to its edit
 * page. Everything comes from the testCase it is given, so the card loads nothing for itself. It
 * doesn't show what was recorded in a run, which may rest on an older wording.
 */
import { Button, Divider, Paper, Text, Title } from '@mantine/core';
import { IconPencil } from '@tabler/icons-react';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { TestCaseFacts } from '../../testcases/detail/test-case-facts.tsx';
import { testCasePath } from '../../testcases/test-case-paths.ts';
import './test-record.css';

/**
 * Here readOnly only disables the edit button; the content looks the same either way.
 */
type Props = { testCase: TestCaseDetail; readOnly: boolean; navigate: (path: string) => void };

/** What is tested, as its test case says it now. */
export function SourceTestCase({ testCase, readOnly, navigate }: Props) {
  const { t } = useTranslation();
  // The project id is the test case's own, and with the id it forms the path that the edit button
  // opens.
  const { id, projectId, title, description, preconditions } = testCase;
  // An empty description is left out altogether, while preconditions keep their box and show a
  // dimmed dash when they are null or empty.
  return (
    <Paper withBorder p="md" className="vostrel-test-record__card">
      <div className="vostrel-test-record__card-head">
        <Text size="xs" c="dimmed" fw={600}>
          {t('testcases.metadata.title')}
        </Text>
        <Button
          size="xs"
          variant="default"
          leftSection={<IconPencil size={15} aria-hidden />}
          disabled={readOnly}
          onClick={() => navigate(`${testCasePath(projectId, id)}/edit`)}
        >
          {t('testRunners.editSourceTestcase')}
        </Button>
      </div>
      <Title order={2} size="h4" className="vostrel-test-record__title" lang={writtenLanguage(title)}>
        {title}
      </Title>
      {description && (
        <Text size="sm" className="vostrel-testcase-detail-view__text" lang={writtenLanguage(description)}>
          {description}
        </Text>
      )}
      <Divider />
      <TestCaseFacts testCase={testCase} />
      <div>
        <div className="vostrel-testcase-detail-view__label">{t('testcases.metadata.preconditions')}</div>
        <Paper withBorder p="sm">
          <Text
            size="sm"
            c={preconditions ? undefined : 'dimmed'}
            className="vostrel-testcase-detail-view__text"
            lang={writtenLanguage(preconditions ?? '')}
          >
            {preconditions || '-'}
          </Text>
        </Paper>
      </div>
    </Paper>
  );
}
