/*
 * Lays out a saved test case for reading: its description and preconditions, then one numbered
 * card for each step. Everything passes down as props and nothing is stored. StepCard also
 * receives the whole test case, because savedStepDesigns needs it together with the step to list
 * the linked designs.
 */
import { Badge, Card, Divider, Group, Stack, Text, Title } from '@mantine/core';
import type { SnapshotStep, SnapshotTestCase } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { RichTextView } from '../core/rich-text/rich-text-view.tsx';
import { savedStepDesigns } from './saved-step-designs.ts';
import { SnapshotDesignList } from './snapshot-design-list.tsx';
import './snapshots.css';

/** A test case as it was when the snapshot was saved. */
export function SnapshotTestCaseContent({ testCase }: { testCase: SnapshotTestCase }) {
  const { t } = useTranslation();
  // A description may be HTML or plain text. It counts as HTML when a '<' is followed directly by
  // a letter and later by a '>', even across lines: '<p>Pay</p>' goes to RichTextView, while
  // 'total < 5 > 3' stays plain. Preconditions go to PlainText without this test.
  const { description, preconditions, steps } = testCase;
  return (
    <Stack gap="sm">
      {description &&
        (/<[a-z].*>/is.test(description) ? (
          <RichTextView html={description} />
        ) : (
          <PlainText text={description} />
        ))}
      {preconditions && (
        <div>
          <Text size="xs" c="dimmed">
            {t('testcases.metadata.preconditions')}
          </Text>
          <PlainText text={preconditions} />
        </div>
      )}
      <Divider />
      <Group gap="xs">
        <Title order={4} size="h6">
          {t('snapshots.testCases.steps')}
        </Title>
        <Badge variant="light" color="gray">
          {steps.length}
        </Badge>
      </Group>
      {steps.map((step, index) => (
        <StepCard key={step.id} testCase={testCase} step={step} number={index + 1} />
      ))}
    </Stack>
  );
}

/**
 * React escapes the text, so tags in it appear as characters. The lang attribute is worked out
 * from the text itself, as saved text need not be in the language of the interface.
 */
function PlainText({ text }: { text: string }) {
  return (
    <Text size="sm" className="vostrel-snapshots__text" lang={writtenLanguage(text)}>
      {text}
    </Text>
  );
}

/**
 * The number is the position counted from 1, not a value saved with the step.
 */
type StepProps = { testCase: SnapshotTestCase; step: SnapshotStep; number: number };

function StepCard({ testCase, step, number }: StepProps) {
  const { t } = useTranslation();
  // An empty title gives way to a translated text, so the number is never left alone. Each HTML
  // field is drawn only if hasText accepts it.
  const { title, descriptionHTML, expectedResultHTML } = step;
  return (
    <Card withBorder padding="sm" radius="md">
      <Stack gap="xs">
        <Text size="sm" fw={600} className="vostrel-snapshots__text" lang={writtenLanguage(title)}>
          {`${number}. ${title || t('snapshots.testCases.untitledStep')}`}
        </Text>
        {hasText(descriptionHTML) && <RichTextView html={descriptionHTML} />}
        {hasText(expectedResultHTML) && (
          <RichTextView html={expectedResultHTML} className="vostrel-snapshots__expected" />
        )}
        <Text size="xs" c="dimmed">
          {t('snapshots.testCases.designReferencesTitle')}
        </Text>
        <SnapshotDesignList designs={savedStepDesigns(testCase, step)} />
      </Stack>
    </Card>
  );
}

/** Some editors store an empty paragraph for no text. */
const hasText = (html: string) => Boolean(html) && html !== '<p></p>';
