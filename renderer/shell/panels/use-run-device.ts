/*
 * Picks a ready device for a run and words the label for it, or a label saying why there is none.
 */
import { platformNames } from '../../automation/devices/platform-names.ts';
import { useDevices } from '../../core/data/computer/use-devices.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

/** The device that the next run would use: the one chosen last, else the only one that is ready. */
export function useRunDevice() {
  const { t } = useTranslation();
  const { runs } = useShell();
  const ready = useDevices({ followsCable: false }).devices.filter(({ status }) => status === 'READY');
  const chosen = ready.find(({ deviceId }) => deviceId === runs.preferredDeviceKey);
  // The preferred device counts only while it is ready. With `a` and `b` ready and `c` preferred,
  // none is picked; with `a` alone ready, it is `a`.
  const device = chosen ?? (ready.length === 1 ? ready[0] : undefined);

  if (device) {
    const { deviceId, model, platform } = device;
    return {
      device,
      label: `${t('desktopRun.connectedDevice')}: ${model ?? deviceId} (${platformNames[platform]}, ${deviceId})`,
    };
  }
  // A single ready device was picked above, so here there are either several or none.
  const missing = ready.length > 1 ? 'chooseDeviceInPreparation' : 'noReadyDevice';
  return { device, label: t(`desktopRun.${missing}`) };
}
