import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { SteadySelect } from './steady-select.tsx';
import { showWidgets } from './widget-page.fixture.tsx';

test('a list that is read again stays as it was opened, but for one that was empty', () => {
  const select = (data: string[]) => <SteadySelect label="Run" data={data} />;
  const { rerender } = showWidgets(select([]));
  const options = () => screen.queryAllByRole('option').map(({ textContent }) => textContent);
  const field = screen.getByRole('combobox', { name: 'Run' });
  fireEvent.click(field);
  rerender(select(['first']));
  expect(options()).toEqual(['first']);
  rerender(select(['second', 'first']));
  expect(options()).toEqual(['first']);
  fireEvent.click(field);
  fireEvent.click(field);
  expect(options()).toEqual(['second', 'first']);
});

test('a list that is opened before it is read stays shut, and fills once it is', () => {
  const list = (data?: string[]) => <SteadySelect label="Version" data={data} />;
  const { rerender } = showWidgets(list());
  fireEvent.click(screen.getByRole('combobox', { name: 'Version' }));
  expect(screen.queryAllByRole('option')).toEqual([]);
  rerender(list(['v1']));
  screen.getByRole('option', { name: 'v1' });
});
