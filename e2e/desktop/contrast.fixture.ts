/**
 * Runs in a page: names each text that stands out too little from what is behind it, as "ratio text". 4.5 is what
 * people with moderately low vision need. Disabled controls may recede.
 */
export function findFaintTexts(): string[] {
  type Colour = [red: number, green: number, blue: number, alpha: number];
  // A canvas used as a converter: whatever notation a style uses for a colour, the painted pixel
  // gives it back as four numbers. It is read once per colour, hence the hint.
  const pixel = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  const white: Colour = [255, 255, 255, 1];

  function read(colour: string): Colour {
    if (!pixel) throw new Error('This page cannot draw');
    // Without clearing, a translucent colour would mix with the one painted before it.
    pixel.clearRect(0, 0, 1, 1);
    pixel.fillStyle = colour;
    pixel.fillRect(0, 0, 1, 1);
    const [red = 0, green = 0, blue = 0, alpha = 0] = pixel.getImageData(0, 0, 1, 1).data;
    // Brings alpha from 0 to 255 down to 0 to 1, the range that cover expects.
    return [red, green, blue, alpha / 255];
  }
  function cover(below: Colour, [red, green, blue, alpha]: Colour): Colour {
    // Black at alpha 0.5 over white gives 0 × 0.5 + 255 × 0.5 = 127.5 for each channel.
    const mix = (upper: number, lower: number) => upper * alpha + lower * (1 - alpha);
    return [mix(red, below[0]), mix(green, below[1]), mix(blue, below[2]), 1];
  }
  // Relative luminance with 0.05 already added, so that contrast can simply divide: white gives
  // 1.05 and black 0.05, a ratio of 21.
  function lightness([red, green, blue]: Colour): number {
    const linear = (value: number) =>
      value / 255 <= 0.04 ? value / 3294 : ((value / 255 + 0.055) / 1.055) ** 2.4;
    return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue) + 0.05;
  }
  function contrast(element: Element, colour: string): number {
    const around: Element[] = [];
    // Collects the element and its ancestors with the outermost first, because backgrounds have to
    // be laid over each other from the page upwards.
    for (let part: Element | null = element; part; part = part.parentElement) around.unshift(part);
    const styles = around.map((part) => getComputedStyle(part));
    const ground = styles.reduce((below, style) => cover(below, read(style.backgroundColor)), white);
    // Opacity multiplies down the tree: 0.5 on a parent and 0.8 on the element leave 0.4 for the
    // text.
    const opacity = styles.reduce((product, style) => product * Number(style.opacity), 1);
    const [red, green, blue, alpha] = read(colour);
    const text = cover(ground, [red, green, blue, alpha * opacity]);
    // The lighter one goes first, so the ratio is at least 1 for light text on dark as well.
    const [light, dark] = [lightness(text), lightness(ground)].sort((one, other) => other - one);
    return (light ?? 0) / (dark ?? 1);
  }

  for (const change of document.getAnimations()) {
    // Colours halfway through a transition would give a ratio that nobody sees for long. Other
    // animations are left alone, as finish throws on one that repeats without end.
    if (change instanceof CSSTransition) change.finish();
  }
  const faint = new Set<string>();
  function check(element: Element, text: string, colour: string): void {
    const isShown = element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
    if (!text || !isShown || element.closest(':disabled, [data-disabled], [aria-disabled=true]')) return;
    const ratio = contrast(element, colour);
    if (ratio < 4.5) faint.add(`${ratio.toFixed(2)} ${text}`);
  }
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const { parentElement, textContent } = texts.currentNode;
    if (parentElement) check(parentElement, textContent?.trim() ?? '', getComputedStyle(parentElement).color);
  }
  // Placeholders are not text nodes, so the walk above misses them, and their colour belongs to a
  // pseudo-element.
  for (const field of document.querySelectorAll<HTMLInputElement>(':placeholder-shown')) {
    check(field, field.placeholder, getComputedStyle(field, '::placeholder').color);
  }
  return [...faint];
}

/**
 * Runs in a page whose colours the system has replaced: names what is chosen and looks like its neighbours, and each
 * switch and bar without an edge.
 */
export function findLostStates(): string[] {
  // "rgba(0, 0, 0, 0)" counts as unseen and "rgba(0, 0, 0, 0.5)" as seen.
  const isSeen = (colour: string) => !/^rgba\(.*, 0\)$|^transparent$/.test(colour);
  function groundOf(element: Element | null): string {
    if (!element) return '';
    const { backgroundColor } = getComputedStyle(element);
    // Climbs to the nearest ancestor with a background that shows, and ends in an empty string
    // above the root.
    return isSeen(backgroundColor) ? backgroundColor : groundOf(element.parentElement);
  }
  // An element without a background of its own gets the same ground as its parent and so does not
  // stand out.
  const standsOut = (element: Element) => groundOf(element) !== groundOf(element.parentElement);
  const hasEdge = (element: Element) => {
    const { borderWidth, borderColor } = getComputedStyle(element);
    return Number.parseFloat(borderWidth) > 0 && isSeen(borderColor) && borderColor !== groundOf(element);
  };
  const nameOf = (element: Element) =>
    `${element.role ?? element.localName} ${element.ariaLabel || element.textContent || element.className}`;

  // Opacity is not asked about here, so an input made fully transparent is still found, and drawn
  // can then pass over it to the sibling in its place.
  const find = (selector: string) =>
    [...document.querySelectorAll(selector)].filter((element) => element.checkVisibility());
  const drawn = (input: Element) => (input.checkVisibility({ opacityProperty: true }) ? input : undefined);
  const chosen = find('[aria-selected=true], [aria-pressed=true], [aria-current]:not([aria-current=false])');
  // Some inputs are hidden behind what stands for them.
  const checked = find('input:checked').map((input) => drawn(input) ?? input.nextElementSibling ?? input);
  const framed = [
    ...find('input[role=switch]').map((input) => input.nextElementSibling ?? input),
    ...find('[role=progressbar]').map((bar) => bar.parentElement ?? bar),
  ];
  return [
    ...[...chosen, ...checked].filter((element) => !standsOut(element)).map((one) => `chosen ${nameOf(one)}`),
    ...framed.filter((element) => !hasEdge(element)).map((one) => `edge of ${nameOf(one)}`),
  ];
}
