/*
 * Fits the general device select to the run being prepared: the platform follows the chosen app,
 * with Android as the default, and a freshly prepared device is turned into the id that the choice
 * stores.
 */
import { useTranslation } from '../../../core/language/use-translation.ts';
import { DesktopDeviceSelect } from '../../devices/select/desktop-device-select.tsx';
import type { RunPreparation } from './use-run-preparation.ts';

type Props = {
  preparation: RunPreparation;
  onChange: (deviceId: string | null) => void;
  disabled: boolean;
};

/** Chooses one of this computer's devices, and starts a virtual one. */
export function DeviceChoice({ preparation, onChange, disabled }: Props) {
  const { t } = useTranslation();
  const { choice, app, offers, runs } = preparation;
  return (
    <DesktopDeviceSelect
      contextKey={`${choice.projectId}:${choice.appId}`}
      platform={app?.platform === 'IOS' ? 'ios' : 'android'}
      className="vostrel-desktop-exec__device"
      label={t('desktopRun.device')}
      required
      data={offers.devices}
      value={choice.deviceId || null}
      onChange={onChange}
      onPrepared={async ({ deviceId }) => {
        // The list is read anew, as a device that has just started may be missing from the old
        // one. If it isn't READY there, the answer is null.
        const { data: known = [] } = await runs.devices.refetch();
        const started = known.find(({ deviceKey, status }) => deviceKey === deviceId && status === 'READY');
        return started?.id ?? null;
      }}
      disabled={disabled}
    />
  );
}
