/*
 * Checks the way from a stored test case or typed values through the form to the content that is
 * saved. One test sends a stored record through initialFormValues and contentOf and expects its
 * gaps to survive; the other checks how typed values are cleaned.
 */
import { expect, test } from 'vitest';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { contentOf } from './editor-payload.ts';
import { emptyStep, initialFormValues } from './form-values.ts';

const design = (id: string) => ({ id, title: id, imageUrl: null });
/**
 * The step carries the traps: its designId is missing from its designs, and its displayOrder of 7
 * doesn't fit a list of one. The cast lets the fixture leave out fields that the type asks for.
 */
const stored = {
  title: 'Refund',
  testCaseSectionId: 'sec_1',
  description: null,
  type: 'EXPLORATORY',
  priority: null,
  status: 'READY',
  version: null,
  platform: [],
  labels: ['money'],
  references: null,
  preconditions: null,
  steps: [
    {
      id: 'stp_1',
      title: null,
      descriptionHTML: '<p>Ask</p>',
      expectedResultHTML: null,
      designs: [design('dsg_gone')],
      design: null,
      designId: 'dsg_old',
      displayOrder: 7,
    },
  ],
} as unknown as TestCaseDetail;

test('a stored test case comes back as it was, also where it says nothing', () => {
  // The nulls pass through the form as empty strings and must come back as null, not as the
  // defaults of a new test case. The linked design comes first, then the one from designId, and
  // the order 7 is renumbered to 0.
  expect(contentOf(initialFormValues('prj', stored, null))).toEqual({
    title: 'Refund',
    testCaseSectionId: 'sec_1',
    description: null,
    type: 'EXPLORATORY',
    priority: null,
    status: 'READY',
    version: null,
    platform: [],
    labels: ['money'],
    references: null,
    preconditions: null,
    steps: [
      {
        id: 'stp_1',
        title: null,
        descriptionHTML: '<p>Ask</p>',
        expectedResultHTML: null,
        designIds: ['dsg_gone', 'dsg_old'],
        displayOrder: 0,
      },
    ],
  });
});

test('blanks are stored as nothing, repetitions once, steps in the order of the form', () => {
  // Starts from the defaults of a new test case and overrides just what is under test.
  const values = {
    ...initialFormValues('prj', undefined, 'sec_2'),
    title: ' Seat ',
    type: '',
    version: '  ',
    platform: ['WEB', 'WEB', 'IOS'],
    labels: [' a', 'a ', '  '],
    steps: [emptyStep(), { ...emptyStep(), title: ' ', designIds: ['d', 'd'] }],
  };
  // Compares the listed fields only. " a" and "a " become one label because trimming comes before
  // the removal of repetitions.
  expect(contentOf(values)).toMatchObject({
    title: 'Seat',
    testCaseSectionId: 'sec_2',
    type: null,
    version: null,
    platform: ['WEB', 'IOS'],
    labels: ['a'],
    steps: [
      { descriptionHTML: null, displayOrder: 0 },
      { title: null, designIds: ['d'], displayOrder: 1 },
    ],
  });
});
