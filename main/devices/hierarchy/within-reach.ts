/**
 * Which of several elements with one name are meant: those that people can reach, if there are any. On an iPhone the
 * text inside a button has the button's name.
 */
export function withinReach<Element>(
  named: Element[],
  isReachable: (element: Element) => boolean,
): Element[] {
  const reachable = named.filter(isReachable);
  return reachable.length > 0 ? reachable : named;
}
