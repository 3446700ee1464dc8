/*
 * Stacks a small dimmed line over a bold title, both as block-level spans, so that the pair may
 * stand inside a heading element.
 */
import { Text } from '@mantine/core';
import { writtenLanguage } from '../core/language/written-language.ts';

export function DrawerHeading({ eyebrow, title }: { eyebrow: string; title: string }) {
  return (
    <>
      <Text component="span" display="block" size="xs" c="dimmed">
        {eyebrow}
      </Text>
      <Text
        component="span"
        display="block"
        fw={600}
        className="vostrel-snapshots__text"
        lang={writtenLanguage(title)}
      >
        {title}
      </Text>
    </>
  );
}
