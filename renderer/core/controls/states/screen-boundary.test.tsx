import { QueryClient, useQuery } from '@tanstack/react-query';
import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { PageSession } from '../../session/page-session.fixture.tsx';
import { showWidgets } from '../widget-page.fixture.tsx';
import { ScreenBoundary } from './screen-boundary.tsx';

const replies: unknown[] = [{ message: 'no list' }, ['Dalmuri']];

function Projects() {
  const { data } = useQuery({ queryKey: ['projects'], queryFn: async () => replies.shift() as string[] });
  return data?.map((title) => <p key={title}>{title}</p>);
}

test('a reply of the wrong shape leaves the rest of the window, and reloading reads it again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  showWidgets(
    <PageSession client={new QueryClient()}>
      <p>Header</p>
      <ScreenBoundary>
        <Projects />
      </ScreenBoundary>
    </PageSession>,
  );

  fireEvent.click(await screen.findByRole('button', { name: catalogs['desktopWorkspace.retry'].ko }));
  expect(await screen.findByText('Dalmuri')).toBeTruthy();
  expect(screen.getByText('Header')).toBeTruthy();
});
