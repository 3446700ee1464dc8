import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';
import { chooseLargeImages } from './large-images.fixture.ts';

test('an image that is too large to be stored becomes a smaller one by itself, whole', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  await chooseLargeImages(page, 1, [220, 18_500]);
  await page.getByText('Image optimized').waitFor();
  await page.getByRole('textbox', { name: 'Title' }).fill('Harbour at night');
  await page.getByRole('button', { name: 'Save' }).click();
  const { designs, files, fileContents } = service.control.records;
  const image = () => designs.where({ title: 'Harbour at night' }).first()?.imageKey;
  await expect.poll(image).toBeTruthy();
  const file = files.where({ key: image() ?? '' }).first();
  expect(file?.contentType).toBe('image/webp');
  const bytes = fileContents.where({ fileId: file?.id ?? '' }).first()?.base64;
  const proportion = await page.evaluate(async (base64) => {
    const stored = await fetch(`data:image/webp;base64,${base64}`);
    const { width, height } = await createImageBitmap(await stored.blob());
    return height / width;
  }, bytes);
  expect(proportion).toBeCloseTo(18_500 / 220, 0);
});
