import type { Page } from 'playwright-core';

/** Chooses images of 12 MB in the form that adds designs; they are drawn in the page, as few programs send that much. */
export async function chooseLargeImages(page: Page, count: number, size = [2400, 1700]): Promise<void> {
  await page.getByRole('button', { name: 'Add design' }).first().click();
  await page.getByRole('menuitem', { name: 'Register manually' }).click();
  const input = await page.locator('.vostrel-design-editor input[type=file]').elementHandle();
  const image = await page.evaluateHandle(drawNoise, size);
  await page.evaluate(
    ([field, blob, length]) => {
      const chosen = new DataTransfer();
      for (let index = 0; index < length; index += 1)
        chosen.items.add(new File([blob, `${index}`], `screen-${index}.png`, { type: blob.type }));
      (field as HTMLInputElement).files = chosen.files;
      field?.dispatchEvent(new Event('change', { bubbles: true }));
    },
    [input, image, count] as const,
  );
}

/** Noise is as large as its pixels. */
async function drawNoise([width = 0, height = 0]: number[]): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This page cannot draw');
  const pixels = context.createImageData(canvas.width, canvas.height);
  for (let index = 0; index < pixels.data.length; index += 1)
    pixels.data[index] = index % 4 === 3 ? 255 : Math.random() * 256;
  context.putImageData(pixels, 0, 0);
  return canvas.convertToBlob({ type: 'image/png' });
}
