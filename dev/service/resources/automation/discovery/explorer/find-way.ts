import type { DiscoveryCandidate } from '../../../../../../shared/contracts/discovery/discovery-observation.ts';
import type { ObservedScreen } from '../../../../records/discovery.ts';
import { type ActionType, kindOf, type Memory, type Step, targetOf } from './memory.ts';

export type Move =
  { type: 'TAP' | 'SCROLL'; element: DiscoveryCandidate } | { type: 'BACK' } | { type: 'WAIT' };

const mostScrolls = 3;
/** A way that was gone this often without getting further is no way. */
const mostReturns = 5;

export const allows = (screen: ObservedScreen, type: ActionType) =>
  screen.navigationConstraints?.allowedActions.includes(type) ?? true;

/** Something on this screen that has not been tried: first what can be opened, then more of a list. */
export function findNews(memory: Memory, screen: ObservedScreen): Move | undefined {
  const done = memory.steps.filter(({ from }) => from === screen.place);
  const taps = screen.candidates.filter(({ allowedActions }) => allowedActions.includes('TAP'));
  const element = taps.find(
    (tap) => !done.some(({ target }) => target === targetOf(screen, tap)) && !isFamiliar(done, tap),
  );
  if (element) return { type: 'TAP', element };
  const list = screen.candidates.find((candidate) => goesOn(screen, done, candidate));
  return list && { type: 'SCROLL', element: list };
}

/** Two elements of a kind that led to the same place speak for the rest of them. */
function isFamiliar(done: Step[], tap: DiscoveryCandidate): boolean {
  const alike = done.filter(({ type, kind }) => type === 'TAP' && kind === kindOf(tap));
  return alike.length > 1 && new Set(alike.map(({ to }) => to)).size === 1;
}

function goesOn(screen: ObservedScreen, done: Step[], candidate: DiscoveryCandidate): boolean {
  const { elementRef, allowedActions } = candidate;
  const blocked = screen.navigationConstraints?.blockedScrollDirections ?? [];
  const isBlocked = blocked.some(
    (list) => list.elementRef === elementRef && list.directions.includes('DOWN'),
  );
  const target = targetOf(screen, candidate);
  const scrolls = done.filter((step) => step.type === 'SCROLL' && step.target === target);
  return (
    allowedActions.includes('SCROLL') &&
    !isBlocked &&
    scrolls.length < mostScrolls &&
    scrolls.every(({ hasChanged }) => hasChanged)
  );
}

/** The first step of the shortest known way to a place where something is left to try. */
export function findWay(memory: Memory): Move | undefined {
  const { here, places, steps } = memory;
  const reached = new Set([here.place]);
  const queue: { place: string; first: Move }[] = [];
  const goOn = (place: string, first: Move | undefined) => {
    for (const step of waysFrom(steps, place)) {
      const move = first ?? moveFor(here, step);
      if (!move || !step.to || reached.has(step.to)) continue;
      reached.add(step.to);
      queue.push({ place: step.to, first: move });
    }
  };
  goOn(here.place, undefined);
  for (const { place, first } of queue) {
    const screen = places.get(place);
    if (screen && findNews(memory, screen)) return first;
    goOn(place, first);
  }
  return undefined;
}

/** Where each way from here led the last time. */
function waysFrom(steps: Step[], place: string): Step[] {
  const ways = Map.groupBy(
    steps.filter(({ from, type }) => from === place && (type === 'TAP' || type === 'BACK')),
    ({ type, target }) => `${type} ${target}`,
  );
  return [...ways.values()].flatMap((taken) => (taken.length > mostReturns ? [] : taken.slice(-1)));
}

function moveFor(here: ObservedScreen, { type, target }: Step): Move | undefined {
  if (type === 'BACK') return allows(here, 'BACK') ? { type } : undefined;
  const element = here.candidates.find(
    (candidate) => candidate.allowedActions.includes('TAP') && targetOf(here, candidate) === target,
  );
  return element && { type: 'TAP', element };
}
