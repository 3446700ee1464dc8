/*
 * Offers a start button for each virtual device that isn't running. The shared `start` mutation
 * drives all the cards, so one start at a time is possible and a failure shows once, below the
 * list. A successful start announces an inventory change, which tells the rest of the app that the
 * devices need another look.
 */
import { Alert, Badge, Button, Card, Text } from '@mantine/core';
import { announceDeviceInventoryChange } from '../../../core/data/computer/device-inventory-event.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { platformNames } from '../platform-names.ts';
import { useVirtualDevices } from '../virtual/use-virtual-devices.ts';

/** The emulators and simulators that can be started. Running ones are listed with the connected devices. */
export function StoppedVirtualDevices() {
  const { t } = useTranslation();
  const { inventory, start } = useVirtualDevices(true);
  // A null `deviceId` marks a device that isn't running. Until the inventory has been read the
  // list is empty and no card shows.
  const stopped = inventory.data?.devices.filter(({ deviceId }) => deviceId === null) ?? [];
  // The mutation keeps its variables after it ends, so they count only while it is pending. With
  // `a` starting, card `a` shows the loader and the other buttons are disabled.
  const starting = start.isPending ? start.variables : undefined;
  return (
    <>
      {stopped.map(({ id, name, platform }) => (
        <Card key={id} withBorder padding="sm" className="vostrel-desktop-device-connection__device">
          <div className="vostrel-desktop-device-connection__device-text">
            <div className="vostrel-desktop-device-connection__device-name">
              <Text size="sm" fw={600}>
                {name}
              </Text>
              <Badge variant="light" color="gray">
                {t('deviceSelect.stoppedDeferred')}
              </Badge>
            </div>
            <Text size="xs" c="dimmed">
              {platformNames[platform]} · {t('deviceConnection.simulator')}
            </Text>
            {starting === id && (
              <Text size="xs" role="status">
                {t('deviceSelect.starting')}
              </Text>
            )}
          </div>
          <Button
            variant="default"
            size="compact-xs"
            aria-label={`${t('deviceConnection.start')} ${name}`}
            loading={starting === id}
            disabled={start.isPending}
            onClick={() => start.mutate(id, { onSuccess: announceDeviceInventoryChange })}
          >
            {t('deviceConnection.start')}
          </Button>
        </Card>
      ))}
      {start.isError && (
        <Alert color="red" role="alert">
          {t('deviceSelect.failed')}
        </Alert>
      )}
    </>
  );
}
