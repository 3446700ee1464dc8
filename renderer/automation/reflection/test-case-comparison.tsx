/*
 * Puts two versions of a test case side by side, with one select that picks the step shown in
 * both. The step list is merged from both versions, so a step that only one of them has can still
 * be chosen. Only the chosen id is state; the list and the step on show are worked out on each
 * render. Each version then finds that step by its id and says so if it has none.
 */
import { Card, Select, Text, Title } from '@mantine/core';
import { useState } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { ComparedTestCase } from '../../core/data/mobile-runs/test-case-snapshot.ts';
import { selectClasses } from '../../core/forms/field-classes.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { StepTexts } from '../../testcases/detail/step-texts.tsx';
import { stepName } from './step-name.ts';

/**
 * Either version may be undefined; its card then shows the text for missing evidence.
 */
type Props = { original: ComparedTestCase | undefined; current: ComparedTestCase | undefined };

/** A test case as it was run beside what it says now, one step at a time. */
export function TestCaseComparison({ original, current }: Props) {
  const { t } = useTranslation();
  const [chosenId, setChosenId] = useState<string | null>(null);
  // Holds the ids of the original's steps, so that the merge below adds a current step only if its
  // id is new. Without an original the set is empty and every current step is added.
  const known = new Set(original?.steps.map(({ id }) => id));
  // With steps 1 and 2 in the original and 2 and 3 in the current version, the list is 1, 2, 3.
  // Step 2 appears once and is labelled from the original.
  const steps = [...(original?.steps ?? []), ...(current?.steps.filter(({ id }) => !known.has(id)) ?? [])];
  // Nothing chosen yet, or an id that has left the list, falls back to the first step, so a
  // changed test case needs no reset of the state. With no steps at all this is null.
  const stepId = (steps.find(({ id }) => id === chosenId) ?? steps[0])?.id ?? null;
  return (
    <>
      {steps.length > 0 && (
        <Select
          classNames={selectClasses('vostrel-desktop-reflection-review__source-step')}
          label={t('desktopReflection.sourceStep')}
          data={steps.map((step, index) => ({ value: step.id, label: `#${index + 1} ${stepName(step)}` }))}
          value={stepId}
          onChange={setChosenId}
          allowDeselect={false}
        />
      )}
      <div className="vostrel-desktop-reflection-review__versions">
        <TestCaseVersion name="original" testCase={original} stepId={stepId} />
        <TestCaseVersion name="current" testCase={current} stepId={stepId} />
      </div>
    </>
  );
}

type VersionProps = {
  /**
   * Also used as the end of the class name and of the message key, so another name needs both a
   * style and a catalog entry.
   */
  name: 'original' | 'current';
  testCase: ComparedTestCase | undefined;
  stepId: string | null;
};

function TestCaseVersion({ name, testCase, stepId }: VersionProps) {
  const { t } = useTranslation();
  // Undefined if this version lacks the step: one added later is missing from the original, one
  // removed since is missing from the current version.
  const step = testCase?.steps.find(({ id }) => id === stepId);
  return (
    <Card withBorder padding="sm" className={`vostrel-desktop-reflection-review__${name}`}>
      <Title order={5} size="h6">
        {t(`desktopReflection.${name}`)}
      </Title>
      {testCase ? (
        <>
          <Written text={testCase.title} fw={600} />
          <Written text={testCase.description} />
          <Written text={testCase.preconditions} label="testcases.metadata.preconditions" />
          {step ? (
            <>
              <Written text={step.title} fw={600} />
              <StepTexts {...step} />
            </>
          ) : (
            <Text size="sm" c="dimmed">
              {t('desktopReflection.missingStep')}
            </Text>
          )}
        </>
      ) : (
        <Text size="sm" c="dimmed">
          {t('desktopReflection.noEvidence')}
        </Text>
      )}
    </Card>
  );
}

function Written({ text, label, fw }: { text: string | null; label?: MessageKey; fw?: number }) {
  const { t } = useTranslation();
  // Null and empty text both leave out the whole block, so no label stands without a text below
  // it.
  if (!text) return null;
  return (
    <div>
      {label && (
        <Text size="xs" c="dimmed">
          {t(label)}
        </Text>
      )}
      <Text
        size="sm"
        fw={fw}
        className="vostrel-desktop-reflection-review__text"
        lang={writtenLanguage(text)}
      >
        {text}
      </Text>
    </div>
  );
}
