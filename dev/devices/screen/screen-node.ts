/** One thing on the phone's screen, measured in points. */
export type ScreenNode = {
  /** Names the element in the page for as long as it is there. */
  ref: string;
  kind: 'screen' | 'list' | 'group' | 'text' | 'button' | 'row' | 'switch' | 'input';
  id: string;
  label: string;
  text: string;
  /** What a field says while nothing is in it. */
  hint: string;
  isSecret: boolean;
  /** Of a switch, and of a button that shows whether it is selected. */
  isOn: boolean | null;
  isFocused: boolean;
  bounds: { x: number; y: number; width: number; height: number };
  /** Whether it lies over what stands beside it. */
  isOver: boolean;
  children: ScreenNode[];
  /** Of a whole screen that does not belong to the sample app. */
  owner?: string | undefined;
  /** Of a whole screen: what the system says above it for a moment. */
  toast?: string | undefined;
  /** How an iPhone calls an element of its own. */
  systemType?: string | undefined;
};

/** Runs in the page: describes what of it can be seen, or what the system shows above it. */
export function readScreen(isAbove = false): ScreenNode | undefined {
  const above = isAbove ? document.querySelector<HTMLElement>('#springboard:not([hidden])') : null;
  const shown = above ?? document.querySelector<HTMLElement>('section:not([hidden])');
  const screen = shown && describe(shown, new DOMRect(0, 0, innerWidth, innerHeight));
  const toast = document.querySelector<HTMLElement>('#toast:not([hidden])')?.textContent ?? undefined;
  return screen ? { ...screen, owner: shown?.dataset.app, toast } : undefined;

  function describe(element: Element, frame: DOMRect): ScreenNode | undefined {
    const box = element.getBoundingClientRect();
    const x = Math.max(box.left, frame.left);
    const y = Math.max(box.top, frame.top);
    const bounds = {
      x: Math.round(x),
      y: Math.round(y),
      width: Math.round(Math.min(box.right, frame.right) - x),
      height: Math.round(Math.min(box.bottom, frame.bottom) - y),
    };
    if (bounds.width <= 0 || bounds.height <= 0) return undefined;
    if (!element.hasAttribute('data-ref')) element.setAttribute('data-ref', crypto.randomUUID());

    const isScrollable = getComputedStyle(element).overflowY === 'auto';
    const isInput = element instanceof HTMLInputElement;
    const ownText = [...element.childNodes]
      .filter((node) => node.nodeType === Node.TEXT_NODE)
      .map((node) => node.textContent?.trim())
      .join(' ')
      .trim();
    const visibleFrame = new DOMRect(bounds.x, bounds.y, bounds.width, bounds.height);
    return {
      ref: element.getAttribute('data-ref') ?? '',
      kind: kindOf(element, isScrollable, ownText),
      id: element.id,
      label: element.getAttribute('aria-label') ?? '',
      text: isInput ? element.value : ownText,
      hint: isInput ? element.placeholder : '',
      isSecret: isInput && element.type === 'password',
      isOn: JSON.parse(
        element.getAttribute('aria-checked') ?? element.getAttribute('aria-selected') ?? 'null',
      ),
      isFocused: element === document.activeElement,
      bounds,
      isOver: getComputedStyle(element).position === 'fixed',
      systemType: element instanceof HTMLElement ? element.dataset.type : undefined,
      children: [...element.children]
        .map((child) => describe(child, isScrollable ? visibleFrame : frame))
        .filter((child) => child !== undefined),
    };
  }

  function kindOf(element: Element, isScrollable: boolean, text: string): ScreenNode['kind'] {
    if (element === shown) return 'screen';
    if (element.role === 'switch') return 'switch';
    if (element.role === 'button') return 'row';
    if (element.tagName === 'BUTTON') return 'button';
    if (element.tagName === 'INPUT') return 'input';
    if (isScrollable) return 'list';
    return text ? 'text' : 'group';
  }
}
