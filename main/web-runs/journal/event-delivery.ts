import { z } from 'zod';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';

export const MAX_RUN_EVENTS = 200;

/** Events of one run on their way to the service, and up to which one it has them. */
export const eventDeliveryFields = {
  acknowledgedSequence: z.int().min(0),
  pendingEvents: z.array(WebRunEvent).max(MAX_RUN_EVENTS),
};

export type EventDelivery = { acknowledgedSequence: number; pendingEvents: WebRunEvent[] };

export const lastSequence = ({ acknowledgedSequence, pendingEvents }: EventDelivery) =>
  acknowledgedSequence + pendingEvents.length;

export const isWithoutGaps = ({ acknowledgedSequence, pendingEvents }: EventDelivery) =>
  pendingEvents.every(({ sequence }, index) => sequence === acknowledgedSequence + index + 1);

/** What is left once the service has the events up to `sequence`. */
export function afterAcknowledging(delivery: EventDelivery, sequence: number): EventDelivery {
  const { acknowledgedSequence, pendingEvents } = delivery;
  const isKnown = sequence >= acknowledgedSequence && sequence <= lastSequence(delivery);
  if (!Number.isInteger(sequence) || !isKnown) throw new LocalWebBoundaryError('INPUT_INVALID');
  return {
    acknowledgedSequence: sequence,
    pendingEvents: pendingEvents.slice(sequence - acknowledgedSequence),
  };
}
