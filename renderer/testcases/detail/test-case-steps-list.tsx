/*
 * Shows the steps of a test case as a numbered list, or a hint above an empty list when there are
 * none. Each step has a number badge, an optional title, its two texts through StepTexts, and
 * cards for its designs.
 */
import { Badge, Text, Title } from '@mantine/core';
import type { TestCaseStep } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { DesignCard } from './design-card.tsx';
import { StepTexts } from './step-texts.tsx';

/**
 * The number is the position in the array plus one, so the first entry shows 1 whatever order is
 * stored with it. Nothing is sorted here; the caller has to pass the steps in the order they
 * should be read.
 */
export function TestCaseStepsList({ steps }: { steps: readonly TestCaseStep[] }) {
  const { t } = useTranslation();
  return (
    <section className="vostrel-testcase-steps">
      <Title order={3} size="h5">
        {t('testcases.steps.title')}
      </Title>
      {steps.length === 0 && (
        <Text size="sm" c="dimmed" fs="italic">
          {t('testcases.steps.empty')}
        </Text>
      )}
      <ol>
        {steps.map((step, index) => (
          <Step key={step.id} step={step} number={index + 1} />
        ))}
      </ol>
    </section>
  );
}

function Step({ step, number }: { step: TestCaseStep; number: number }) {
  const { t } = useTranslation();
  // The title gets a lang attribute computed from its own text, which need not be in the language
  // of the interface. An empty or null title leaves no element, but the number badge still
  // identifies the step. Missing designs are mentioned for each step separately.
  return (
    <li className="vostrel-testcase-steps__step">
      <Badge variant="light" circle size="lg">
        {number}
      </Badge>
      <div className="vostrel-testcase-steps__content">
        {step.title && (
          <div className="vostrel-testcase-steps__title" lang={writtenLanguage(step.title)}>
            {step.title}
          </div>
        )}
        <StepTexts {...step} />
        {step.designs.length > 0 ? (
          <div>
            <div className="vostrel-testcase-detail-view__label">{t('testcases.steps.design')}</div>
            <div className="vostrel-testcase-detail-view__designs">
              {step.designs.map((design) => (
                <DesignCard key={design.id} design={design} />
              ))}
            </div>
          </div>
        ) : (
          <Text size="xs" c="dimmed">
            {t('testcases.detail.noConnectedDesigns')}
          </Text>
        )}
      </div>
    </li>
  );
}
