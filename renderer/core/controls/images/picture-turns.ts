import { lookupsAtOnce } from '../../transport/delivered-addresses.ts';

type Turn = { ask: () => Promise<unknown>; isInSight: boolean; isNear: boolean };

/** The pictures that haven't asked for their address yet, in the order in which they were drawn. */
const turns = new Map<Element, Turn>();
let asking = 0;
let observers: IntersectionObserver[] | undefined;

/**
 * Has a picture ask for its address as soon as it is in sight, or near and no other waits in sight. One that was
 * scrolled past goes on waiting. Answers what gives the turn up.
 */
export function askInTurn(picture: Element, ask: Turn['ask']): () => void {
  // In this order, or pictures that are only near could be the first to be known.
  observers ??= [watch('isInSight', '0px'), watch('isNear', '400px')];
  turns.set(picture, { ask, isInSight: false, isNear: false });
  for (const observer of observers) observer.observe(picture);
  return () => leave(picture);
}

function leave(picture: Element): void {
  turns.delete(picture);
  for (const observer of observers ?? []) observer.unobserve(picture);
}

function watch(place: 'isInSight' | 'isNear', margin: string): IntersectionObserver {
  const note = (entries: IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of entries) {
      const turn = turns.get(target);
      if (turn) turn[place] = isIntersecting;
    }
    askNext();
  };
  return new IntersectionObserver(note, { rootMargin: margin, scrollMargin: margin });
}

function askNext(): void {
  while (asking < lookupsAtOnce) {
    const waiting = [...turns];
    const next = waiting.find(([, turn]) => turn.isInSight) ?? waiting.find(([, turn]) => turn.isNear);
    if (!next) return;
    const [picture, { ask }] = next;
    leave(picture);
    asking += 1;
    void ask().finally(() => {
      asking -= 1;
      askNext();
    });
  }
}
