/*
 * Works out under which keys a tree can hold half-typed titles and passes them, with the project's
 * room, to the general hook for lost titles.
 */
import { useMemo } from 'react';
import type { TestCase, TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import { useLostTitles } from '../../../core/data/writes/use-lost-titles.ts';
import { addRowKey } from '../tree-rows.ts';
import { titlesRoom } from './titled-project.ts';

/** Saves half-typed titles whose row is gone. */
export function useLostTreeTitles(
  projectId: string,
  sections: readonly TestCaseSection[] | undefined,
  testCases: readonly TestCase[] | undefined,
  canWrite: boolean,
): void {
  const fields = useMemo(() => {
    if (!sections || !testCases) return undefined;
    const ids = [...sections, ...testCases].map(({ id }) => id);
    // Renaming uses a record's id, adding uses addRowKey. One section and one test case thus make
    // four keys, including the add place outside all sections.
    return new Set([addRowKey(null), ...sections.map(({ id }) => addRowKey(id)), ...ids]);
  }, [sections, testCases]);
  useLostTitles({ room: titlesRoom(projectId), fields, canWrite });
}
