/*
 * Fires the events by hand: an error on the image puts the fallback in its place, and a focus of
 * the window makes FallbackImage forget the failed address, so the image is drawn again.
 */
import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { showWidgets } from '../widget-page.fixture.tsx';
import { FallbackImage } from './fallback-image.tsx';

test('what stands in for an image that cannot be loaded goes once the user comes back and it can', () => {
  showWidgets(<FallbackImage src="https://files.example/logo.png" alt="Logo" fallback="Da" />);
  fireEvent.error(screen.getByRole('img', { name: 'Logo' }));
  expect(screen.getByText('Da')).toBeTruthy();

  fireEvent.focus(window);
  expect(screen.getByRole('img', { name: 'Logo' })).toBeTruthy();
  expect(screen.queryByText('Da')).toBeNull();
});
