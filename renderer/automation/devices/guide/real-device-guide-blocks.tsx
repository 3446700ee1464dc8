/*
 * Turns the guide's block data into elements: each kind of block has its own look, and its texts
 * come from the catalogue by key. The two components call each other, because a trouble block
 * holds further blocks, to any depth.
 */
import { Alert, List, Text } from '@mantine/core';
import { IconCheck, IconInfoCircle } from '@tabler/icons-react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { GuideBlock } from './real-device-guide-steps.ts';

export function RealDeviceGuideBlocks({ blocks }: { blocks: GuideBlock[] }) {
  // Blocks have no id, so their content serves as the key. Two identical blocks in one list would
  // share a key.
  return blocks.map((block) => <Block key={JSON.stringify(block)} block={block} />);
}

function Block({ block }: { block: GuideBlock }) {
  const { t } = useTranslation();
  // There is no default case, so a new kind of block needs its own case here.
  switch (block.kind) {
    case 'heading':
      return (
        <Text size="sm" fw={700}>
          {t(block.key)}
        </Text>
      );
    case 'text':
      return <Text size="sm">{t(block.key)}</Text>;
    case 'ordered':
    case 'bullets':
      return (
        <List size="sm" type={block.kind === 'ordered' ? 'ordered' : 'unordered'} spacing={4}>
          {block.keys.map((key) => (
            <List.Item key={key}>{t(key)}</List.Item>
          ))}
        </List>
      );
    case 'tip':
      return (
        <Alert color="gray" icon={<IconInfoCircle aria-hidden />} p="xs">
          {t(block.key)}
        </Alert>
      );
    case 'check':
      return (
        <Alert color="teal" icon={<IconCheck aria-hidden />} p="xs">
          <b>{t('realDeviceGuide.check')}:</b> {t(block.key)}
        </Alert>
      );
    // Only this kind nests: its title is a key of its own, and its blocks go through the same list
    // component again.
    case 'trouble':
      return (
        <div className="vostrel-desktop-real-device-guide__trouble">
          <Text size="sm" fw={700}>
            {t(block.title)}
          </Text>
          <RealDeviceGuideBlocks blocks={block.blocks} />
        </div>
      );
  }
}
