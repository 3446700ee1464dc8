import { type RefObject, useState } from 'react';

/** Pictures that are on their way to the service, each with the editor whose text it goes into. */
const coming = new Map<Promise<boolean>, Element>();

/** Notes a picture until its way ends; the promise tells whether it stands in the text then. */
export function noteComingPicture(text: Element, arrival: Promise<boolean>): Promise<boolean> {
  const settled = arrival.finally(() => coming.delete(settled));
  coming.set(settled, text);
  return settled;
}

/** Lets a save wait for the pictures of the texts within an element. False once one of them has failed. */
export async function awaitPictures(place: Element | null): Promise<boolean> {
  const awaited = [...coming].filter(([, text]) => place?.contains(text)).map(([arrival]) => arrival);
  if (awaited.length === 0) return true;
  const areThere = (await Promise.all(awaited)).every(Boolean);
  // More may have been added meanwhile.
  return (await awaitPictures(place)) && areThere;
}

/** Whether a text on screen still waits for a picture. Nobody does in a form that was given up. */
export const hasComingPictures = (): boolean => [...coming.values()].some((text) => text.isConnected);

/** Lets a form's save wait for its pictures; it can't go on once one has failed or the form is gone. */
export function useAwaitedPictures(form: RefObject<Element | null>) {
  const [isAwaiting, setIsAwaiting] = useState(false);
  const areReady = async (): Promise<boolean> => {
    setIsAwaiting(true);
    const areThere = await awaitPictures(form.current);
    setIsAwaiting(false);
    return areThere && form.current !== null;
  };
  return { isAwaiting, areReady };
}
