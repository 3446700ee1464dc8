/*
 * Fills in the signing form with valid and invalid pairs and checks which messages appear and what
 * is saved.
 */
import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../../core/controls/widget-page.fixture.tsx';
import { IosSigningForm } from './ios-signing-form.tsx';

const teamInvalid = catalogs['desktopIosSigning.teamInvalid'].ko;
const bundleInvalid = catalogs['desktopIosSigning.bundleInvalid'].ko;

// The second team id has nine characters instead of ten, the third starts with a small letter. Of
// the bundle ids, 'wda' has a single part and 'com.-example' a part that starts with a hyphen.
test.for([
  ['ABCDE12345', 'com.example.wda', []],
  ['ABCDE1234', 'com.example.wda', [teamInvalid]],
  ['aBCDE12345', 'wda', [teamInvalid, bundleInvalid]],
  ['ABCDE12345', 'com.-example', [bundleInvalid]],
] as const)('%s and %s', async ([teamId, wdaBundleId, faults]) => {
  const onSave = vi.fn();
  showWidgets(
    <IosSigningForm initial={null} saving={false} removing={false} onSave={onSave} onRemove={() => {}} />,
  );
  // Nothing is stored yet, so there is nothing to delete.
  expect(screen.getByRole('button', { name: catalogs['common.delete'].ko })).toHaveProperty('disabled', true);
  // A pattern is used because a required field adds an asterisk to its label.
  const fill = (label: 'teamId' | 'bundleId', value: string) =>
    fireEvent.change(screen.getByLabelText(new RegExp(catalogs[`desktopIosSigning.${label}`].ko)), {
      target: { value },
    });
  fill('teamId', teamId);
  fill('bundleId', wdaBundleId);
  fireEvent.click(screen.getByRole('button', { name: catalogs['common.save'].ko }));
  // Waiting for the messages first shows that validation has finished; otherwise the check for no
  // saves could pass too early.
  for (const fault of faults) await screen.findByText(fault);
  const saved = faults.length ? [] : [[{ teamId, wdaBundleId }]];
  await vi.waitFor(() => expect(onSave.mock.calls).toEqual(saved));
});
