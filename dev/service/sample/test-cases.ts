/*
 * Turns a written test plan into records: one function reads and parses a file, the other stores
 * its sections and test cases in a project. Sections go in as the text orders them, because a
 * subsection needs the id of its parent and a test case that of its section. Designs are linked
 * only if the project already has them, so they have to be added first.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { escapeMarkup } from '../../common/markup.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { addSection } from '../resources/test-cases/sections.ts';
import { setSteps } from '../resources/test-cases/test-case-steps.ts';
import { addTestCase } from '../resources/test-cases/test-cases.ts';
import { designId } from './designs.ts';
import { readTestCases, type WrittenSection, type WrittenTestCase } from './test-case-text.ts';

const priorities = ['CRITICAL', 'HIGH', 'MEDIUM', 'LOW'];
const types = ['FUNCTIONAL', 'REGRESSION', 'SMOKE', 'E2E', 'PERFORMANCE', 'SECURITY', 'USABILITY', 'OTHER'];
const statuses = ['DRAFT', 'READY', 'DEPRECATED'];
const platforms = ['WEB', 'IOS', 'ANDROID', 'API', 'DESKTOP'];

export function writtenTestCases(file: string): WrittenSection[] {
  return readTestCases(readFileSync(join(import.meta.dirname, 'dalmuri', file), 'utf8'));
}

export function addTestCases(
  db: Records,
  project: Project,
  creatorId: string,
  sections: WrittenSection[],
): void {
  const parents: { id: string; color: string }[] = [];
  const designs = new Set(db.designs.where({ projectId: project.id }).values('id'));
  for (const written of sections) {
    // Cuts the path back to the ancestors of this section. After depths 1, 2, 2 the third section
    // sets the length to 1, which leaves the first as its parent; depth 1 empties the list. A plan
    // must not skip a level: from 1 to 3 there would be a hole, and no parent.
    parents.length = written.depth - 1;
    const parent = parents.at(-1);
    const color = written.color ?? parent?.color ?? '#7950F2';
    const { title, description } = written;
    const section = addSection(db, project, {
      title,
      description: description ? JSON.stringify({ color, description }) : color,
      parentSectionId: parent?.id ?? null,
    });
    parents.push({ id: section.id, color });
    for (const testCase of written.testCases)
      addWritten(db, project, creatorId, section.id, testCase, designs);
  }
}

function addWritten(
  db: Records,
  project: Project,
  creatorId: string,
  testCaseSectionId: string,
  written: WrittenTestCase,
  designs: Set<string>,
): void {
  // A list of one id or none, so an unknown design leaves no link behind.
  const shown = (name: string | undefined) => [designId(name ?? '')].filter((id) => designs.has(id));
  const { title, words, labels, preconditions = null, design, steps } = written;
  const testCase = addTestCase(db, project, {
    ...fieldsOf(words),
    title,
    labels,
    preconditions,
    testCaseSectionId,
    creatorId,
  });
  for (const id of shown(design)) {
    db.testCaseDesigns.add({ projectId: project.id, testCaseId: testCase.id, designId: id, stepId: null });
  }
  setSteps(
    db,
    testCase,
    steps.map((step, displayOrder) => ({ ...textsOf(step), designIds: shown(step.design), displayOrder })),
  );
}

export function textsOf({ action, expected }: WrittenTestCase['steps'][number]) {
  return {
    title: null,
    descriptionHTML: `<p>${escapeMarkup(action)}</p>`,
    expectedResultHTML: `<p>${escapeMarkup(expected)}</p>`,
  };
}

/**
 * Sorts words by the list that knows them, so their order is free: `HIGH SMOKE WEB IOS` gives
 * priority HIGH, type SMOKE, status READY and both platforms. Of two priorities the first counts;
 * unknown words are dropped.
 */
export function fieldsOf(words: string[]) {
  const oneOf = (known: string[]) => words.find((word) => known.includes(word)) ?? null;
  return {
    priority: oneOf(priorities),
    type: oneOf(types),
    status: oneOf(statuses) ?? 'READY',
    platform: words.filter((word) => platforms.includes(word)),
  };
}
