/*
 * Closes a platform's guide with the result: the phones found so far, a button to look again and,
 * if the caller allows it, a way to a virtual device. It holds no device state itself. The button
 * only sends the inventory event, and newly found phones come back through the props.
 */
import { Anchor, Badge, Button, Group, Text } from '@mantine/core';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { announceDeviceInventoryChange } from '../../../core/data/computer/device-inventory-event.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  platform: MobilePlatform;
  /** The names of the phones of this platform that the computer sees already. */
  detected: string[];
  /**
   * Left out where no virtual device can be offered, which hides the whole sentence around the
   * link.
   */
  onUseVirtualDevice?: (platform: MobilePlatform) => void;
};

/** Says whether a phone was found, and what to do if not. */
export function RealDeviceGuideDone({ platform, detected, onUseVirtualDevice }: Props) {
  // With two phones the badge shows 2 and the status joins their names with a comma; with none,
  // the badge goes and the status says that the guide is waiting. The status element itself stays
  // in place, so a screen reader can announce its change of text.
  const { t } = useTranslation();
  return (
    <section className="vostrel-desktop-real-device-guide__done">
      <Group gap="xs">
        <Text fw={700}>{t('realDeviceGuide.done.title')}</Text>
        {detected.length > 0 && (
          <Badge variant="light" color="teal">
            {detected.length}
          </Badge>
        )}
      </Group>
      <Text size="sm">{t(`realDeviceGuide.done.${platform}`)}</Text>
      <Text size="sm" role="status">
        {detected.length > 0
          ? t('realDeviceGuide.done.detected', { names: detected.join(', ') })
          : t('realDeviceGuide.done.waiting')}
      </Text>
      <Group gap="sm">
        <Button variant="default" size="xs" onClick={announceDeviceInventoryChange}>
          {t('realDeviceGuide.refresh')}
        </Button>
        {onUseVirtualDevice && (
          <Text size="sm">
            {t('realDeviceGuide.stillFailing')}{' '}
            <Anchor component="button" type="button" size="sm" onClick={() => onUseVirtualDevice(platform)}>
              {t('realDeviceGuide.virtualFallback')}
            </Anchor>
          </Text>
        )}
      </Group>
    </section>
  );
}
