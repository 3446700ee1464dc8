/*
 * Mounts the gate on a real page session, without setting up a desktop bridge, and expects a
 * disabled sign-in button and no alert.
 */
import { screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs } from '../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../core/controls/widget-page.fixture.tsx';
import { usePageSession } from '../core/session/use-page-session.ts';
import { LoginGate } from './login-gate.tsx';

function Gate() {
  const { state, keeper } = usePageSession(() => {});
  return <LoginGate state={state} keeper={keeper} />;
}

test('a page outside the desktop host shows the gate, where nobody can sign in', async () => {
  showWidgets(<Gate />);
  // Waits for the button, because the gate shows the checking status until `state.isKnown` is
  // true.
  const signIn = await screen.findByRole('button', { name: catalogs['desktopLogin.signIn'].ko });
  expect(signIn).toHaveProperty('disabled', true);
  expect(screen.queryByRole('alert')).toBeNull();
});
