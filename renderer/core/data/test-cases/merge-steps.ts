import { mergeEntries } from '../writes/rebase-change.ts';
import { isSameValue } from '../writes/same-value.ts';

type Step = { id?: string; displayOrder?: number; designIds?: string[] };
type Change<Item> = { seen: Item[]; mine: Item[]; theirs: Item[] };

/**
 * Brings two changes of a test case's steps together, step by step. When both have changed the same step, or the
 * order, the user has to prefer one side; until then the answer is undefined.
 */
export function mergeSteps<Item extends Step>(change: Change<Item>, preferred?: 'mine' | 'theirs') {
  const { seen, theirs } = change;
  const mine = withNewIds(change);
  const isMineReordered = isReordered(mine, seen);
  let isContested = isMineReordered && isReordered(theirs, seen) && isReordered(mine, theirs);
  const followsMine = isMineReordered && !(isContested && preferred === 'theirs');

  const merged = (followsMine ? union(mine, theirs) : union(theirs, mine)).flatMap((step): Item[] => {
    if (!step.id) return [step];
    const sides = [seen, mine, theirs].map((steps) => steps.find(({ id }) => id === step.id));
    const [before, my, their] = withMergedDesigns(sides);
    if (isSameStep(my, before) || isSameStep(my, their)) return their ? [their] : [];
    if (isSameStep(their, before)) return my ? [my] : [];
    isContested = true;
    const chosen = preferred === 'theirs' ? their : my;
    // The service doesn't know a step any more that somebody else has deleted.
    return chosen ? [their ? chosen : { ...chosen, id: undefined }] : [];
  });
  return isContested && !preferred ? undefined : merged;
}

/** Designs count by entry: who deletes one takes it out of every step, and has written nothing there. */
function withMergedDesigns<Item extends Step>(sides: (Item | undefined)[]): (Item | undefined)[] {
  const [seen = [], mine, theirs] = sides.map((step) => step?.designIds);
  if (!mine || !theirs) return sides;
  const designIds = isSameValue(seen, theirs) ? mine : mergeEntries({ seen, mine, theirs });
  return sides.map((step) => step && { ...step, designIds });
}

/** What the user saw, with those of their own steps that are stored although no answer came. */
export const withOwnSteps = <Item extends Step>({ seen, theirs }: Change<Item>, sent: Step[]): Item[] =>
  seen.map((step) => {
    const now = theirs.find(({ id }) => id === step.id);
    return now && sent.some((own) => isSameStep(own, now)) ? now : step;
  });

const isSameStep = (one: Step | undefined, other: Step | undefined) =>
  isSameValue(one && { ...one, displayOrder: 0 }, other && { ...other, displayOrder: 0 });

/** Own new steps with the ids that the service has given them, if they are stored already. */
export function withNewIds<Item extends Step>({ seen, mine, theirs }: Change<Item>): Item[] {
  const added = theirs.filter(({ id }) => !seen.some((step) => step.id === id));
  return mine.map((step) => {
    const isStored = (other: Item) =>
      isSameStep({ ...step, id: other.id, designIds: other.designIds }, other);
    const stored = step.id ? undefined : added.find(isStored);
    if (stored) added.splice(added.indexOf(stored), 1);
    return stored ? { ...step, id: stored.id } : step;
  });
}

function isReordered(steps: Step[], before: Step[]): boolean {
  const shared = (list: Step[], other: Step[]) =>
    list.flatMap(({ id }) => (id && other.some((step) => step.id === id) ? id : []));
  return !isSameValue(shared(steps, before), shared(before, steps));
}

/** The steps of both lists: those that only the other one has stand behind the same step as there. */
function union<Item extends Step>(steps: Item[], others: Item[]): Item[] {
  const all = [...steps];
  for (const [place, step] of others.entries()) {
    if (step.id && steps.some(({ id }) => id === step.id)) continue;
    const previous = others[place - 1];
    const isPrevious = (one: Item) => one === previous || (one.id && one.id === previous?.id);
    all.splice(all.findIndex(isPrevious) + 1, 0, step);
  }
  return all;
}
