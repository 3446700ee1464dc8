import type { Locator } from 'playwright-core';

type Field = { type?: string; value: string; shadowRoot?: Focusing | null; cloneNode(): Field };
type Focusing = { activeElement: Field | null };
type PageApis = {
  document: Focusing;
  OffscreenCanvas: new (width: number, height: number) => { getContext(kind: '2d'): { fillStyle: string } };
};

/**
 * Whether the browser itself would keep this value in the field. It empties a date that is written in another way and
 * moves a number into its range without a word, and the site would get something else than the test says.
 */
export async function fieldTakesValue(target: Locator, text: string): Promise<boolean> {
  const element = await target.elementHandle();
  // While it is disabled, the focus would stay on another field, and that one would be tried.
  await element?.waitForElementState('editable');
  // This gives the focus also to the field of a label. Some fields turn into one for dates only then.
  await element?.selectText();
  const page = target.page();
  const protocol = await page.context().newCDPSession(page);
  try {
    // In a world of its own the try needs nothing that the page may have changed, such as `eval`.
    const { frameTree } = await protocol.send('Page.getFrameTree');
    const world = { frameId: frameTree.frame.id, worldName: 'vostrel-field' };
    const { executionContextId } = await protocol.send('Page.createIsolatedWorld', world);
    const { result } = await protocol.send('Runtime.callFunctionOn', {
      executionContextId,
      functionDeclaration: String(keepsValue),
      arguments: [{ value: text.trim() }],
      returnByValue: true,
    });
    // Where the try itself fails, it has shown nothing.
    return result.value !== false;
  } finally {
    await protocol.detach().catch(() => {});
  }
}

/** Runs within the page, on the field that has the focus: nothing from outside this function is known there. */
function keepsValue(text: string): boolean {
  const { document, OffscreenCanvas } = globalThis as unknown as PageApis;
  let field = document.activeElement;
  while (field?.shadowRoot?.activeElement) field = field.shadowRoot.activeElement;
  if (!field) return true;
  const { type } = field;
  const set = () => {
    // A copy, as the site may answer to a change of the field with one of its own.
    const copy = (field as Field).cloneNode();
    copy.value = text;
    return copy.value;
  };
  switch (type) {
    case 'date':
    case 'time':
    case 'datetime-local':
    case 'month':
    case 'week':
      return text === '' || set() !== '';
    case 'range':
      return Number(text) === Number(set());
    case 'color': {
      const paint = new OffscreenCanvas(1, 1).getContext('2d');
      // Stays if the text is no color, for which the field would choose black.
      paint.fillStyle = '#ffffff';
      paint.fillStyle = text;
      return paint.fillStyle === set();
    }
    default:
      return true;
  }
}
