import type { DiscoveryCandidate } from '../../../../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import type { ObservedScreen } from '../../../../records/discovery.ts';
import {
  type ActionType,
  isFamiliar,
  leadsBack,
  type Memory,
  type Step,
  tapsOf,
  targetOf,
} from './memory.ts';

export type Move =
  { type: 'TAP' | 'SCROLL'; element: DiscoveryCandidate } | { type: 'BACK' } | { type: 'WAIT' };

const mostScrolls = 3;
/** A way that was taken this often without getting further is given up. */
const mostReturns = 12;

export const allows = (screen: ObservedScreen, type: ActionType) =>
  screen.navigationConstraints?.allowedActions.includes(type) ?? true;

/** Something on this screen that has not been tried: first what can be opened, then more of a list. */
export function findNews(memory: Memory, screen: ObservedScreen): Move | undefined {
  const tried = new Set(memory.steps.map(({ target }) => target));
  const element = tapsOf(screen).find(
    (tap) => !tried.has(targetOf(screen, tap)) && !isFamiliar(memory, screen, tap),
  );
  if (element) return { type: 'TAP', element };
  const list = screen.candidates.find((candidate) => goesOn(memory, screen, candidate));
  return list && { type: 'SCROLL', element: list };
}

function goesOn({ steps }: Memory, screen: ObservedScreen, candidate: DiscoveryCandidate): boolean {
  const { elementRef, allowedActions } = candidate;
  const blocked = screen.navigationConstraints?.blockedScrollDirections ?? [];
  const isBlocked = blocked.some(
    (list) => list.elementRef === elementRef && list.directions.includes('DOWN'),
  );
  const target = targetOf(screen, candidate);
  const scrolls = steps.filter((step) => step.type === 'SCROLL' && step.target === target);
  return (
    allowedActions.includes('SCROLL') &&
    !isBlocked &&
    scrolls.length < mostScrolls &&
    scrolls.every(({ hasChanged }) => hasChanged)
  );
}

/** The next step towards something new; where no known way leads there, back may lead on. */
export function findMove(memory: Memory): Move | undefined {
  const { here } = memory;
  return (
    findNews(memory, here) ??
    findWay(memory, (screen) => findNews(memory, screen)) ??
    untriedBack(memory, here) ??
    findWay(memory, (screen) => untriedBack(memory, screen))
  );
}

/** Back leads out of the app where it was taken up, unless a tap had led there before. Else it is tried once. */
function untriedBack({ starts, steps }: Memory, screen: ObservedScreen): Move | undefined {
  const { place } = screen;
  const wasTried = steps.some(({ type, from }) => type === 'BACK' && from === place);
  const leadsOut = starts.has(place) && !steps.some(({ type, to }) => type === 'TAP' && to === place);
  return leadsOut || wasTried ? undefined : goBack(screen);
}

/** The first step of the shortest known way to a place that has what is looked for. */
function findWay(memory: Memory, find: (screen: ObservedScreen) => unknown): Move | undefined {
  const { here, places } = memory;
  const reached = new Set([here.place]);
  const queue: { screen: ObservedScreen; first?: Move }[] = [{ screen: here }];
  for (const { screen, first } of queue) {
    if (first && find(screen)) return first;
    for (const { move, to } of waysFrom(memory, screen)) {
      const next = places.get(to);
      if (!next || reached.has(to)) continue;
      reached.add(to);
      queue.push({ screen: next.last, first: first ?? move });
    }
  }
  return undefined;
}

/** Where each known way from a screen led the last time; what screens share leads to the same place from each. */
function waysFrom({ steps }: Memory, screen: ObservedScreen): { move: Move; to: string }[] {
  const wayBy = (move: Move | undefined, isSame: (step: Step) => boolean) => {
    const taken = steps.filter(isSame);
    const returns = taken.filter(({ from }) => from === screen.place).length;
    const to = taken.at(-1)?.to;
    return move && to && returns <= mostReturns ? [{ move, to }] : [];
  };
  const taps = tapsOf(screen).flatMap((element) => {
    const target = targetOf(screen, element);
    return wayBy({ type: 'TAP', element }, (step) => step.type === 'TAP' && step.target === target);
  });
  const back = wayBy(goBack(screen), ({ type, from }) => type === 'BACK' && from === screen.place);
  return [...taps, ...back];
}

/** By the phone's own means or, where it has none, by the app's. */
function goBack(screen: ObservedScreen): Move | undefined {
  const element = screen.candidates.find(leadsBack);
  if (element) return { type: 'TAP', element };
  return allows(screen, 'BACK') ? { type: 'BACK' } : undefined;
}
