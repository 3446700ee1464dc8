/*
 * Renders one step of a test run as an article, with number, title and status in its head, the
 * step's texts below and the caller's children last. It keeps no state and changes nothing.
 */
import { Badge } from '@mantine/core';
import type { ReactNode } from 'react';
import type { StepResultStatus } from '../core/data/milestones/milestone-records.ts';
import { STATUS_MESSAGE_KEYS } from '../core/data/test-records/record-status.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { StepTexts } from '../testcases/detail/step-texts.tsx';
import { stepStatusMeta } from '../testcases/metadata/step-statuses.ts';
import './tested-step-card.css';

type Props = {
  /** Counted from 1. */
  number: number;
  /**
   * The whole object is also spread into `StepTexts`, so a field added here reaches that component
   * as a prop.
   */
  step: {
    title: string | null;
    status: StepResultStatus;
    descriptionHTML: string | null;
    expectedResultHTML: string | null;
  };
  children?: ReactNode;
};

/** A step as it was tested, to be read only. */
export function TestedStepCard({ number, step, children }: Props) {
  const { t } = useTranslation();
  // A title that is null or empty is replaced by the translated step number, so step 3 without a
  // title is named by its 3.
  const { title, status } = step;
  // Colour and icon come from here but the label from `STATUS_MESSAGE_KEYS`, so a new status needs
  // an entry in both.
  const { color, icon: Icon } = stepStatusMeta(status);
  return (
    <article className="vostrel-tested-step">
      <header className="vostrel-tested-step__head">
        <Badge variant="light" circle size="lg">
          {number}
        </Badge>
        <span className="vostrel-tested-step__title" lang={writtenLanguage(title ?? '')}>
          {title || t('flowChart.stepNumber', { number })}
        </span>
        <Badge variant="light" color={color} leftSection={<Icon size={12} aria-hidden />}>
          {t(STATUS_MESSAGE_KEYS[status])}
        </Badge>
      </header>
      <StepTexts {...step} />
      {children}
    </article>
  );
}
