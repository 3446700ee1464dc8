/*
 * Keeps the drafts of a project together with their selection and the facts of the last run in a
 * single state object. Runs append to it, the cards edit, tick and remove, and everything else
 * that is returned is derived from it on each render.
 */
import { useMemo, useState } from 'react';
import {
  type AiTestCaseDraft,
  type AiTestCaseDraftResult,
  MAX_REVIEW_DRAFTS,
} from '../../core/data/ai-cases/ai-draft-records.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';

/** What a run told about itself. */
export type RunResult = Omit<AiTestCaseDraftResult, 'drafts'>;

type Review = {
  /** In the order they came. */
  drafts: AiTestCaseDraft[];
  selectedIds: ReadonlySet<string>;
  /** Of the last run that succeeded. */
  result?: RunResult;
};

type Change = Partial<Pick<AiTestCaseDraft, 'title' | 'description'>>;

/**
 * Measured without surrounding blanks.
 */
const maxTitle = 500;

/** The drafts that wait for a judgement. They were paid for: they even outlast the end of the session. */
export function useDraftReview(projectId: string) {
  // The callback reads review, which is declared below, so it may only be called once this render
  // has passed that line. Without drafts it yields undefined, and there is nothing to keep.
  const kept = useKeptWork(`ai-drafts ${projectId}`, (): Review | undefined =>
    review.drafts.length > 0 ? review : undefined,
  );
  const [review, setReview] = useState<Review>(kept ?? { drafts: [], selectedIds: new Set() });
  const { drafts, selectedIds, result } = review;

  // These actions build on the state they are handed, not on that of a render. They can therefore
  // stay the same functions for good, and several calls in a row do not overwrite one another.
  const actions = useMemo(() => {
    const edit = (id: string, change: (draft: AiTestCaseDraft) => AiTestCaseDraft) =>
      setReview((from) => ({
        ...from,
        drafts: from.drafts.map((draft) => (draft.id === id ? change(draft) : draft)),
      }));
    return {
      change: (id: string, change: Change) => edit(id, (draft) => ({ ...draft, ...change })),
      changeStep: (id: string, stepId: string, title: string) =>
        edit(id, (draft) => ({
          ...draft,
          steps: draft.steps.map((step) => (step.id === stepId ? { ...step, title } : step)),
        })),
      toggle: (id: string) =>
        setReview((from) => {
          const selectedIds = new Set(from.selectedIds);
          // delete() returns false if the id was not in the set, and then it is added.
          if (!selectedIds.delete(id)) selectedIds.add(id);
          return { ...from, selectedIds };
        }),
      // Takes the ids out of the selection, too, so that it names no draft that is gone.
      remove: (...ids: string[]) =>
        setReview((from) => ({
          ...from,
          drafts: from.drafts.filter(({ id }) => !ids.includes(id)),
          selectedIds: new Set([...from.selectedIds].filter((id) => !ids.includes(id))),
        })),
    };
  }, []);

  const selected = drafts.filter(({ id }) => selectedIds.has(id));
  // An empty list does not count as fully selected.
  const areAllSelected = drafts.length > 0 && selected.length === drafts.length;
  // Title checks concern selected drafts only and pass when none is selected, so that case needs a
  // check of its own. With two of three drafts selected, toggleAll selects all three; the next
  // call clears the selection.
  return {
    ...actions,
    drafts,
    selectedIds,
    selected,
    result,
    areAllSelected,
    isFull: drafts.length >= MAX_REVIEW_DRAFTS,
    areTitlesValid: selected.every(({ title }) => title.trim() !== '' && title.trim().length <= maxTitle),
    toggleAll: () =>
      setReview({ ...review, selectedIds: new Set(areAllSelected ? [] : drafts.map(({ id }) => id)) }),
    /** Adds as many as there is room for, and tells how many. */
    add(next: AiTestCaseDraft[], about: RunResult): number {
      // Each run may number its drafts anew.
      const added = next
        .slice(0, MAX_REVIEW_DRAFTS - drafts.length)
        .map((draft) => ({ ...draft, id: crypto.randomUUID() }));
      // New drafts arrive unselected, as their fresh ids are not in selectedIds. If the limit were
      // 10 with 8 drafts present, a run of 5 would add the first 2 and return 2. The result is
      // replaced even when nothing is added.
      setReview((from) => ({ ...from, drafts: [...from.drafts, ...added], result: about }));
      return added.length;
    },
  };
}

export type DraftReview = ReturnType<typeof useDraftReview>;
