import { Center, Text } from '@mantine/core';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { useTranslation } from '../language/use-translation.ts';

type Screen<Key = MessageKey> = Key extends `desktopFrame.later.${infer Name}` ? Name : never;

/** Stands where a screen will be and says so. */
export function ComingScreen({ screen }: { screen: Screen }) {
  const { t } = useTranslation();
  return (
    <Center className="vostrel-desktop-workspace__coming" mih={240} p="lg">
      <Text c="dimmed" ta="center">
        {t(`desktopFrame.later.${screen}`)}
      </Text>
    </Center>
  );
}
