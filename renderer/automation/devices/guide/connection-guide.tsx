/*
 * Opens the phone guide in two ways: a caller can control the dialog itself, or show a link that
 * keeps its own open state. Both end in the same component, which passes the guide on to the modal
 * and adds the offer of a virtual device from the install hook. The link first narrows its list to
 * real devices, so a virtual device is never counted as a connected phone.
 */
import { Anchor } from '@mantine/core';
import { useDisclosure } from '@mantine/hooks';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useDeviceInstall } from '../virtual/use-device-install.ts';
import { type DetectedDevice, RealDeviceGuideModal } from './real-device-guide-modal.tsx';

type GuideProps = {
  opened: boolean;
  onClose: () => void;
  /** None means both. */
  platforms?: MobilePlatform[];
  phones: DetectedDevice[];
};

/** The guide to connecting a phone. It offers a virtual device instead, unless one is being installed. */
export function ConnectionGuide({ opened, onClose, platforms, phones }: GuideProps) {
  const install = useDeviceInstall();
  // The hook may return nothing, and an install that is active or pending rules out a second one.
  // The callback is then undefined, which removes the offer from the guide.
  const canInstall = install && !install.active && !install.pending;
  return (
    <RealDeviceGuideModal
      opened={opened}
      onClose={onClose}
      platforms={platforms}
      detectedDevices={phones}
      onUseVirtualDevice={
        canInstall
          ? (platform) => {
              // Once the caller has set `opened` to false, the guide's refresh timer stops too.
              onClose();
              install.open(platform);
            }
          : undefined
      }
    />
  );
}

/** A link below a list of devices, for users whose phone isn't listed. */
export function ConnectionGuideLink({ devices }: { devices: DeviceInfo[] }) {
  const { t } = useTranslation();
  const [isOpen, { open, close }] = useDisclosure();
  // A phone without a model goes by its device id.
  const phones = devices
    .filter(({ isRealDevice }) => isRealDevice)
    .map(({ model, deviceId, platform }) => ({ label: model ?? deviceId, platform }));
  return (
    <>
      <Anchor
        component="button"
        type="button"
        size="sm"
        className="vostrel-desktop-real-device-guide__trigger"
        onClick={open}
      >
        {t('realDeviceGuide.trigger')}
      </Anchor>
      <ConnectionGuide opened={isOpen} onClose={close} phones={phones} />
    </>
  );
}
