import { Badge, Table, Text } from '@mantine/core';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { platformNames } from '../../automation/devices/platform-names.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const statusColors: Partial<Record<DeviceInfo['status'], string>> = { READY: 'teal', BUSY: 'orange' };

export function DeviceTable({ devices }: { devices: DeviceInfo[] }) {
  const { t } = useTranslation();
  return (
    <div className="vostrel-desktop-tool__devices">
      <Table>
        <Table.Thead>
          <Table.Tr>
            <Table.Th>{t('desktopWorkspace.platform')}</Table.Th>
            <Table.Th>{t('desktopFrame.devices.model')}</Table.Th>
            <Table.Th>{t('desktopFrame.devices.version')}</Table.Th>
            <Table.Th>{t('testcases.metadata.type')}</Table.Th>
            <Table.Th>{t('common.status')}</Table.Th>
          </Table.Tr>
        </Table.Thead>
        <Table.Tbody>
          {devices.map((device) => (
            <Table.Tr key={device.deviceId}>
              <Table.Td>{platformNames[device.platform]}</Table.Td>
              <Table.Td>
                {device.model ?? t('desktopFrame.devices.unknown')}
                <Text size="xs" c="dimmed">
                  {device.deviceId}
                </Text>
              </Table.Td>
              <Table.Td>{device.platformVersion ?? 'N/A'}</Table.Td>
              <Table.Td>{t(`desktopFrame.devices.${device.isRealDevice ? 'real' : 'emulator'}`)}</Table.Td>
              <Table.Td>
                <Badge variant="light" miw="max-content" color={statusColors[device.status] ?? 'red'}>
                  {t(`deviceConnection.status.${device.status}`)}
                </Badge>
              </Table.Td>
            </Table.Tr>
          ))}
        </Table.Tbody>
      </Table>
    </div>
  );
}
