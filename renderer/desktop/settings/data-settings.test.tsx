import { ModalsProvider } from '@mantine/modals';
import { fireEvent, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { type SignedIn, SignedInContext } from '../../core/session/use-signed-in.ts';
import { DataSettings } from './data-settings.tsx';

const clear = { name: catalogs['desktopSettings.clearData'].ko };
const cancel = { name: catalogs['common.cancel'].ko };

test('local data is removed only by whoever says so twice', () => {
  const cleanDesktopLocalData = vi.fn();
  const signedIn = { keeper: { cleanDesktopLocalData } } as unknown as SignedIn;
  showWidgets(
    <ModalsProvider>
      <SignedInContext value={signedIn}>
        <DataSettings />
      </SignedInContext>
    </ModalsProvider>,
  );
  for (const [answer, times] of [
    [cancel, 0],
    [clear, 1],
  ] as const) {
    fireEvent.click(screen.getByRole('button', clear));
    fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', answer));
    expect(cleanDesktopLocalData).toHaveBeenCalledTimes(times);
  }
});
