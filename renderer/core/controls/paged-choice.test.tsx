import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { PagedChoice } from './paged-choice.tsx';
import { showWidgets } from './widget-page.fixture.tsx';

const nothing = '표시할 항목이 없습니다.';

test('a list opens as soon as it is read, and says so when it has nothing to choose', () => {
  const choice = (data?: { value: string; label: string }[]) => (
    <PagedChoice label="Milestone" data={data} value="" onChange={() => {}} />
  );
  const { rerender } = showWidgets(choice());
  const field = screen.getByRole('combobox', { name: 'Milestone' });
  fireEvent.click(field);
  expect(screen.queryByText(nothing)).toBeNull();
  rerender(choice([]));
  screen.getByText(nothing);
  rerender(choice([{ value: 'm', label: 'May' }]));
  screen.getByRole('option', { name: 'May' });
  field.focus();
  fireEvent.change(field, { target: { value: 'June' } });
  screen.getByText(nothing);
});
