/*
 * Puts the conflicts between the user's changes to a test case and somebody else's into readable
 * words, and leaves showing them to `FieldConflicts`. Fields with fixed values get their
 * translated labels, sections their titles, and steps a numbered text for each side. The steps are
 * rewritten before the record is passed on; the other fields are put into words on demand by
 * `textOf`.
 */
import { useQueryClient } from '@tanstack/react-query';
import type { ComponentProps } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { htmlToTextLines } from '../../core/data/html-to-text-lines.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { getHierarchy } from '../../core/data/test-cases/test-case-views.ts';
import { isSameValue } from '../../core/data/writes/same-value.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import {
  findOption,
  TEST_CASE_PRIORITY_OPTIONS,
  TEST_CASE_STATUS_OPTIONS,
  TEST_CASE_TYPE_OPTIONS,
  type TestCaseOption,
} from '../metadata/test-case-options.ts';

type Props = {
  projectId: string;
  /** The steps that the user has changed, as they were before. */
  seen?: readonly ({ id?: string } | undefined)[];
  record: ComponentProps<typeof FieldConflicts<TestCaseFormValues>>['record'];
};

type Steps = TestCaseFormValues['steps'];

/** A test case keeps its project, and both sides' platforms and labels come together by themselves. */
type ContestedField = Exclude<keyof TestCaseFormValues, 'projectId' | 'platform' | 'labels'>;

/**
 * The type makes the compiler ask for a label as soon as the form gets another field that can be
 * contested.
 */
const labels: Record<ContestedField, MessageKey> = {
  testCaseSectionId: 'testcases.editor.section',
  title: 'testcases.editor.title',
  description: 'common.description',
  type: 'testcases.metadata.type',
  priority: 'testcases.metadata.priority',
  status: 'testcases.metadata.status',
  version: 'testcases.metadata.version',
  references: 'testcases.metadata.references',
  preconditions: 'testcases.metadata.preconditions',
  steps: 'testcases.steps.title',
};

const options: Record<string, readonly TestCaseOption[]> = {
  type: TEST_CASE_TYPE_OPTIONS,
  priority: TEST_CASE_PRIORITY_OPTIONS,
  status: TEST_CASE_STATUS_OPTIONS,
};

/** What somebody else has changed as well, in the words of the form. Of the steps only those that differ. */
export function TestCaseConflicts({ projectId, seen = [], record }: Props) {
  const { t } = useTranslation();
  const client = useQueryClient();
  const conflicts = record.conflicts.map((conflict) => {
    // Steps are turned into text here because the text of one side depends on the other side,
    // which `textOf` isn't given.
    if (conflict.field !== 'steps') return conflict;
    const [mine, theirs] = [conflict.mine as Steps, conflict.theirs as Steps];
    return { ...conflict, mine: textOfSteps(mine, theirs, seen), theirs: textOfSteps(theirs, mine, seen) };
  });
  // A missing hierarchy, a null id and an id that no section has all end in the words for no
  // section.
  const sectionTitle = (id: unknown) =>
    getHierarchy(client, projectId)?.sections.find((section) => section.id === id)?.title ??
    t('testcases.noSection');
  return (
    <FieldConflicts
      record={{ ...record, conflicts }}
      labelOf={(field) => t(labels[field as ContestedField])}
      textOf={(value, field) => {
        if (field === 'testCaseSectionId') return sectionTitle(value);
        // A field without options, or a value that none of them has, falls back to the plain
        // value, and null to an empty text.
        const option = findOption(options[field] ?? [], String(value));
        return option ? t(option.labelKey) : String(value ?? '');
      }}
    />
  );
}

/** New steps stay in any case. When only the order is in question, all of them tell it. */
function textOfSteps(steps: Steps, others: Steps, seen: NonNullable<Props['seen']>): string {
  const isKnown = ({ id }: Steps[number]) => seen.some((step) => step?.id === id);
  const isContested = (step: Steps[number]) =>
    isKnown(step) && !others.some((other) => isSameValue(other, step));
  // Judged for each side by itself. If mine is A, B and theirs is B, A with equal contents, no
  // step is contested and each id occurs on the other side, so both texts list both steps in their
  // own order.
  const isOrderAlone =
    !steps.some(isContested) && steps.every(({ id }) => others.some((other) => other.id === id));
  return steps
    .flatMap((step, index) => {
      if (!isOrderAlone && !isContested(step)) return [];
      const { title, descriptionHTML, expectedResultHTML } = step;
      const texts = [title, ...htmlToTextLines(descriptionHTML), ...htmlToTextLines(expectedResultHTML)];
      // The number is the place in the side's whole list, even when other steps are left out: if
      // only the third differs, its line starts with 3.
      return `${index + 1}. ${texts.filter(Boolean).join(' · ')}`;
    })
    .join('\n');
}
