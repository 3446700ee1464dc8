/*
 * Shows the connection guide as a dialog with a panel for each offered platform, and tabs if there
 * is more than one. While it is open, a timer sends the inventory event, on which the listeners
 * look at the devices again; phones found that way arrive through `detectedDevices`. Each panel
 * puts together the intro, the missing tools, the numbered steps and the closing section, and
 * adapts them to what this computer can do.
 */
import { Alert, Tabs } from '@mantine/core';
import { useEffect, useState } from 'react';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { announceDeviceInventoryChange } from '../../../core/data/computer/device-inventory-event.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import './real-device-guide.css';
import { hostInstalls, hostRuns } from '../host-runs.ts';
import { MissingTools } from './missing-tools.tsx';
import { RealDeviceGuideDone } from './real-device-guide-done.tsx';
import { RealDeviceGuideStep } from './real-device-guide-step.tsx';
import { REAL_DEVICE_GUIDE_REFRESH_MS, REAL_DEVICE_GUIDE_STEPS } from './real-device-guide-steps.ts';

/**
 * The label is ready to show: the steps and the closing section never look up a device.
 */
export type DetectedDevice = { label: string; platform: MobilePlatform };

type Props = {
  opened: boolean;
  onClose: () => void;
  /** None means both. */
  platforms?: MobilePlatform[];
  /** The phones that the computer sees already. */
  detectedDevices: DetectedDevice[];
  /**
   * Passed on only for platforms whose virtual devices can be installed on this computer.
   */
  onUseVirtualDevice?: (platform: MobilePlatform) => void;
};

/** Explains how to connect a phone, and looks for new ones while it is open. */
export function RealDeviceGuideModal({ opened, onClose, platforms, ...guide }: Props) {
  const { t } = useTranslation();
  const [chosen, setChosen] = useState<string | null>(null);
  // An empty list counts as none, so there is always a first platform to fall back on.
  const offered: MobilePlatform[] = platforms?.length ? platforms : ['android', 'ios'];
  // The user's choice holds only while it is offered. If `chosen` is 'android' and `platforms`
  // becomes ['ios'], nothing is found and 'ios' is shown.
  const shown = offered.find((platform) => platform === chosen) ?? offered[0];

  // The component can stay mounted while closed, so the timer depends on `opened`. Closing or
  // unmounting clears it; otherwise the devices would be listed again and again with no guide in
  // sight.
  useEffect(() => {
    if (!opened) return;
    const timer = setInterval(announceDeviceInventoryChange, REAL_DEVICE_GUIDE_REFRESH_MS);
    return () => clearInterval(timer);
  }, [opened]);

  // With `keepMounted` off, only the shown panel exists. Tools are thus checked for one platform
  // at a time, and steps that were opened are closed again after a change of tabs.
  return (
    <AppModal opened={opened} onClose={onClose} title={t('realDeviceGuide.title')} size="lg">
      <Tabs value={shown} onChange={setChosen} keepMounted={false}>
        {offered.length > 1 && (
          <Tabs.List mb="md">
            {offered.map((platform) => (
              <Tabs.Tab key={platform} value={platform}>
                {t(`executionTargets.platform.${platform}`)}
              </Tabs.Tab>
            ))}
          </Tabs.List>
        )}
        {offered.map((platform) => (
          <Tabs.Panel key={platform} value={platform}>
            <PlatformGuide platform={platform} {...guide} />
          </Tabs.Panel>
        ))}
      </Tabs>
    </AppModal>
  );
}

type PlatformGuideProps = Pick<Props, 'detectedDevices' | 'onUseVirtualDevice'> & {
  platform: MobilePlatform;
};

function PlatformGuide({ platform, detectedDevices, onUseVirtualDevice }: PlatformGuideProps) {
  const { t } = useTranslation();
  // False only for iOS on a computer other than a Mac. The intro then gives way to a yellow
  // notice, but the steps are still listed.
  const isPossible = hostRuns(platform);
  return (
    <div className="vostrel-desktop-real-device-guide__platform">
      <Alert color={isPossible ? 'blue' : 'yellow'}>
        {t(isPossible ? `realDeviceGuide.${platform}.intro` : 'realDeviceGuide.ios.unsupported')}
      </Alert>
      <MissingTools platform={platform} />
      <ol className="vostrel-desktop-real-device-guide__steps">
        {REAL_DEVICE_GUIDE_STEPS[platform].map((step, index) => (
          <RealDeviceGuideStep key={step.id} number={index + 1} step={step} />
        ))}
      </ol>
      <RealDeviceGuideDone
        platform={platform}
        detected={detectedDevices.filter((device) => device.platform === platform).map(({ label }) => label)}
        onUseVirtualDevice={hostInstalls(platform) ? onUseVirtualDevice : undefined}
      />
    </div>
  );
}
