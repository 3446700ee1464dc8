import { ModalsProvider } from '@mantine/modals';
import { fireEvent, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { DataSettings } from './data-settings.tsx';
import type { DesktopSettingsProps } from './desktop-settings-props.ts';

const clear = { name: catalogs['desktopSettings.clearData'].ko };
const cancel = { name: catalogs['common.cancel'].ko };

test('local data is removed only by whoever says so twice', () => {
  const onCleanLocalData = vi.fn();
  const props = { onCleanLocalData } as unknown as DesktopSettingsProps;
  showWidgets(
    <ModalsProvider>
      <DataSettings {...props} />
    </ModalsProvider>,
  );
  for (const [answer, times] of [
    [cancel, 0],
    [clear, 1],
  ] as const) {
    fireEvent.click(screen.getByRole('button', clear));
    fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', answer));
    expect(onCleanLocalData).toHaveBeenCalledTimes(times);
  }
});
