/*
 * Renders the form with successive versions of one project and looks at what its web address field
 * shows. The versions differ in updatedAt and webUrl, which stand for changes made elsewhere.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import type { Project } from '../../core/data/projects/project-records.ts';
import { ExecutionTargetsForm } from './execution-targets-form.tsx';

/**
 * The cast lets three fields pass for a whole project. The two mobile targets are undefined here,
 * which the form turns into empty text.
 */
const project = (updatedAt: string, webUrl: string | null) => ({ id: 'p', updatedAt, webUrl }) as Project;
const text = (key: keyof typeof catalogs) => catalogs[key].ko;

test("follows changes made elsewhere until something is typed, and then doesn't save over them", async () => {
  const onSave = vi.fn(async () => {});
  const formOf = (shown: Project) => (
    <ExecutionTargetsForm project={shown} disabled={false} saving={false} onSave={onSave} />
  );
  const { rerender } = showWidgets(formOf(project('1', null)));
  const webUrl = screen.getByLabelText<HTMLInputElement>(text('executionTargets.webUrl'));
  rerender(formOf(project('2', 'https://two.example')));
  expect(webUrl.value).toBe('https://two.example');

  // The spaces around the address are part of the check: later versions must leave the field
  // exactly as typed.
  fireEvent.change(webUrl, { target: { value: ' https://mine.example ' } });
  // Version 3 changes updatedAt alone, while version 4 brings another address as well. Neither may
  // replace the typed text.
  rerender(formOf(project('3', 'https://two.example')));
  rerender(formOf(project('4', 'https://four.example')));
  expect(webUrl.value).toBe(' https://mine.example ');
  fireEvent.click(screen.getByRole('button', { name: text('common.save') }));
  await waitFor(() =>
    expect(onSave).toHaveBeenCalledWith({
      androidPackage: null,
      iosBundleId: null,
      webUrl: 'https://mine.example',
      expectedUpdatedAt: '3',
    }),
  );

  rerender(formOf(project('5', 'https://mine.example')));
  await waitFor(() =>
    expect(screen.getByRole<HTMLButtonElement>('button', { name: text('common.save') }).disabled).toBe(true),
  );
  rerender(formOf(project('6', 'https://six.example')));
  expect(webUrl.value).toBe('https://six.example');
});
