import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';
import { chooseLargeImages } from './large-images.fixture.ts';

test('an image that is too large to be stored becomes a smaller one by itself', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  await chooseLargeImages(page, 1);
  await page.getByText('Image optimized').waitFor();
  await page.getByRole('textbox', { name: 'Title' }).fill('Harbour at night');
  await page.getByRole('button', { name: 'Save' }).click();
  const { designs, files } = service.control.records;
  const image = () => designs.where({ title: 'Harbour at night' }).first()?.imageKey;
  await expect.poll(image).toBeTruthy();
  expect(files.where({ key: image() ?? '' }).first()?.contentType).toBe('image/webp');
});
