/*
 * Checks that closing the notice is remembered beyond the component, and that a later run is still
 * announced.
 */
import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../../core/controls/widget-page.fixture.tsx';
import { LostRecordsNotice } from './lost-records-notice.tsx';

test('each run whose records are lost is told of once', () => {
  const text = (count: string) => catalogs['webExecution.recovery.lost'].ko.replace('{{count}}', count);
  const first = showWidgets(<LostRecordsNotice runIds={['r1', 'r2']} />);
  expect(screen.getByRole('alert').textContent).toContain(text('2'));
  fireEvent.click(screen.getByRole('button', { name: catalogs['common.close'].ko }));
  expect(screen.queryByRole('alert')).toBeNull();
  // Unmounting discards the component's own state, so the second showing can know of r1 and r2
  // only from storage.
  first.unmount();
  showWidgets(<LostRecordsNotice runIds={['r1', 'r2', 'r3']} />);
  // Three ids are passed but two were told of, which leaves a count of 1.
  expect(screen.getByRole('alert').textContent).toContain(text('1'));
});
