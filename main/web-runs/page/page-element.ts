type Rect = { left: number; top: number; right: number; bottom: number; width: number; height: number };

/** What functions that run within a page know of its elements, as this process has no types for them. */
export type PageElement = {
  localName: string;
  type?: string;
  value?: string;
  checked?: boolean;
  readOnly?: boolean;
  innerText?: string;
  textContent: string;
  childElementCount: number;
  childNodes: Iterable<{ nodeType: number; textContent: string }>;
  isContentEditable?: boolean;
  labels?: Iterable<PageElement> | null;
  control?: PageElement | null;
  selectedOptions?: Iterable<PageElement>;
  isConnected: boolean;
  ownerDocument: Pick<PageElement, 'querySelectorAll'>;
  parentElement: PageElement | null;
  clientLeft: number;
  clientTop: number;
  clientHeight: number;
  scrollHeight: number;
  scrollTop: number;
  getAttribute(name: string): string | null;
  blur(): void;
  matches(selector: string): boolean;
  closest(selector: string): PageElement | null;
  querySelectorAll(selector: string): Iterable<PageElement>;
  getBoundingClientRect(): Rect;
  scrollIntoView(options: { block: 'center'; behavior: 'instant' }): void;
  checkVisibility(options: { opacityProperty?: boolean; visibilityProperty: boolean }): boolean;
};

/** What every such function may use besides. */
export type PageTools = {
  /** Also out of a shadow. */
  parentOf(element: PageElement): PageElement | null;
  isWithin(element: PageElement | null, outer: PageElement): boolean;
  /** The dialog that it is in. */
  dialogOf(element: PageElement | null): PageElement | null;
  isSeen(element: PageElement): boolean;
  /** Whether it is ticked, and not written in. */
  isTicked(element: PageElement): boolean;
  /** As it is shown. */
  textOf(element: PageElement): string;
  /** Whether people read the same, whatever blanks there are. */
  isSameText(shown: string, expected: string): boolean;
  /** What a press there would meet. */
  elementAt(x: number, y: number): PageElement | null;
  /** What a press in the middle of the element would meet, once it is scrolled to. */
  metAt(element: PageElement): PageElement | null;
  focused(): PageElement | null;
  /** The field and what is drawn around it, from the inside out, as far as it belongs to no other field. */
  boxesOf(field: PageElement): PageElement[];
  styleOf(element: PageElement): Record<string, string>;
};

/** Runs within a page, where nothing from outside it is known. */
export type PageWork<Input, Result> = (element: PageElement, tools: PageTools, input: Input) => Result;
