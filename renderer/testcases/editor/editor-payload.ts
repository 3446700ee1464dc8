/*
 * Turns the form's values into the content to be saved, the counterpart of initialFormValues,
 * which turns null into empty strings.
 */
import { type TestCaseFormValues, trimOrNull } from '../../core/data/test-cases/test-case-form.ts';
import type { TestCaseContent } from '../../core/data/test-cases/test-case-records.ts';

/** The form as the service stores it: trimmed, without repetitions, blank texts as null. */
export function contentOf(values: TestCaseFormValues): TestCaseContent {
  const { description, type, priority, version, status, references, preconditions } = values;
  // Labels are trimmed before repetitions go, so " a" and "a " merge, and the blank one is
  // filtered out last. A step without an id gets no id key at all. The displayOrder is the step's
  // index in the form, counted from 0. Rich texts aren't trimmed; just an empty string becomes
  // null.
  return {
    testCaseSectionId: values.testCaseSectionId,
    title: values.title.trim(),
    description: trimOrNull(description),
    type: trimOrNull(type),
    priority: trimOrNull(priority),
    version: trimOrNull(version),
    status: trimOrNull(status),
    references: trimOrNull(references),
    preconditions: trimOrNull(preconditions),
    platform: unique(values.platform),
    labels: unique(values.labels.map((label) => label.trim())).filter(Boolean),
    steps: values.steps.map(
      ({ id, title, descriptionHTML, expectedResultHTML, designIds }, displayOrder) => ({
        ...(id && { id }),
        title: trimOrNull(title),
        descriptionHTML: descriptionHTML || null,
        expectedResultHTML: expectedResultHTML || null,
        designIds: unique(designIds),
        displayOrder,
      }),
    ),
  };
}

/**
 * A Set keeps the first occurrence and the order: WEB, WEB, IOS gives WEB, IOS.
 */
const unique = (values: string[]) => [...new Set(values)];
