/*
 * Turns a subscription into the state of a seat form: the picked number, its limits, whether it is
 * valid and the monthly total.
 */
import { useState } from 'react';
import type { Subscription } from '../../../../core/data/billing/billing-records.ts';

const mostSeats = 1000;

export const isBilledByProvider = ({ billedBy }: Subscription) => billedBy === 'PORTONE';

/** The number of seats from the next renewal on. */
export const upcomingSeats = ({ nextSeats, seats }: Subscription) => nextSeats ?? seats;

/** The number of seats in the form. It follows the subscription whenever that changes. */
export function useChosenSeats(subscription: Subscription) {
  const { nextSeats, seats, editingSeats, seatPrice } = subscription;
  const minimum = Math.max(editingSeats, 1);
  const isSubscribed = isBilledByProvider(subscription);
  const start = isSubscribed ? upcomingSeats(subscription) : minimum;

  const origin = [isSubscribed, nextSeats, seats, minimum].join();
  const [choice, setChoice] = useState({ origin, chosen: start });
  // Setting state while rendering makes React start over at once, so a number picked against older
  // values is replaced before it shows.
  if (choice.origin !== origin) setChoice({ origin, chosen: start });

  const { chosen } = choice;
  // With a minimum of 3, picking 2 is invalid, and the total is then seatPrice times 3.
  const isValid = Number.isInteger(chosen) && chosen >= minimum && chosen <= mostSeats;
  return {
    chosen,
    choose: (value: number) => setChoice({ origin, chosen: value }),
    isValid,
    minimum,
    maximum: mostSeats,
    monthlyTotal: seatPrice * (isValid ? chosen : minimum),
  };
}

export type ChosenSeats = ReturnType<typeof useChosenSeats>;
