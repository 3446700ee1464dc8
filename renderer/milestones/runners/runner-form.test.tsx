/*
 * Checks that text typed into the form for a new runner is kept per test plan. The form is opened,
 * filled and unmounted, then opened for another plan and for the first one again.
 */
import { QueryClient } from '@tanstack/react-query';
import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { keepUnsavedWork } from '../../core/session/kept-work.ts';
import { PageSession } from '../../core/session/page-session.fixture.tsx';
import { RunnerForm } from './runner-form.tsx';

function openForm(testPlanId: string) {
  // With queries off by default, the form can be drawn without loading anything.
  const client = new QueryClient({ defaultOptions: { queries: { enabled: false } } });
  const { unmount } = showWidgets(
    <PageSession client={client}>
      <RunnerForm
        projectId=""
        testPlanId={testPlanId}
        disabled={false}
        onBusyChange={() => {}}
        onSaved={() => {}}
        onClose={() => {}}
      />
    </PageSession>,
  );
  // The name is the form's first text box, which is why index 0 finds it.
  return { close: unmount, name: screen.getAllByRole<HTMLInputElement>('textbox')[0] as HTMLInputElement };
}

test('what was typed for a new runner when the session ended waits in the plan that it was meant for', () => {
  const form = openForm('regression');
  fireEvent.change(form.name, { target: { value: 'Night train' } });
  keepUnsavedWork();
  form.close();

  // Another plan's form must start empty, or the draft would end up in the wrong plan.
  const other = openForm('web');
  expect(other.name.value).toBe('');
  other.close();
  expect(openForm('regression').name.value).toBe('Night train');
});
