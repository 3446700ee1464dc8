/** Lets Enter press nothing in a place until the returned function is called, or the user has done something else. */
export function holdEnter(place: EventTarget = window): () => void {
  const hold = (event: Event) => {
    // On a slow machine the user may have gone on already, and then means the next Enter.
    if (!(event instanceof KeyboardEvent) || event.key !== 'Enter') return letGo();
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const letGo = () => {
    for (const type of ['keydown', 'pointerdown']) place.removeEventListener(type, hold, true);
  };
  for (const type of ['keydown', 'pointerdown']) place.addEventListener(type, hold, true);
  return letGo;
}

const doublePressTime = 500;

/** For where the focus has just gone on: the second half of a double Enter was meant for the place before. */
export const holdSecondEnter = (place?: EventTarget) => void setTimeout(holdEnter(place), doublePressTime);
