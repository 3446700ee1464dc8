import type { Locator, Page } from 'playwright-core';

const name = 'vostrel-secret';

/** What is marked is black wherever this style holds, and looks as ever where it does not. */
export const blackenedStyle = `
  ::highlight(${name}) {
    color: transparent !important; -webkit-text-fill-color: transparent !important;
    background-color: #000 !important; text-shadow: none !important;
  }
  /* An underline that makes room for letters tells of them. */
  * { text-decoration-skip-ink: none !important; }
`;

type PageApis = {
  document: { createRange(): { selectNodeContents(element: unknown): void } };
  Highlight: new () => Set<unknown>;
  CSS: { highlights: Map<string, Set<unknown>> };
};

/** Marks texts letter by letter: a mask covers the box of an element, and long texts stand out of theirs. */
export async function blackenTexts(page: Page, elements: Locator[]): Promise<void> {
  await page.evaluate((highlight) => {
    const { CSS, Highlight } = globalThis as unknown as PageApis;
    CSS.highlights.set(highlight, new Highlight());
  }, name);
  await Promise.all(elements.map((element) => element.evaluateAll(mark, name)));
}

/** Runs within the page: nothing from outside this function is known there. */
function mark(elements: unknown[], highlight: string): void {
  const { document, CSS } = globalThis as unknown as PageApis;
  for (const element of elements) {
    const range = document.createRange();
    range.selectNodeContents(element);
    CSS.highlights.get(highlight)?.add(range);
  }
}
