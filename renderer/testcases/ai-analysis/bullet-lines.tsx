import { Text } from '@mantine/core';

export function BulletLines({ lines }: { lines: readonly string[] }) {
  return lines.map((line, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change, and may be alike.
    <Text key={index} size="sm">
      • {line}
    </Text>
  ));
}
