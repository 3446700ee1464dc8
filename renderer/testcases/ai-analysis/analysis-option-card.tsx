/*
 * Draws one choice as a radio card with an icon, a title and a description. It holds no state: the
 * parent passes checked and changes it in onClick.
 */
import { Radio, Text } from '@mantine/core';
import { type ReactNode, useId } from 'react';
import { analysisPart } from './analysis-part.ts';

type Props = {
  checked: boolean;
  title: string;
  description: string;
  icon: ReactNode;
  onClick: () => void;
};

export function AnalysisOptionCard({ checked, title, description, icon, onClick }: Props) {
  // Unique for each card, so that aria-describedby finds the description of this card and not of
  // its neighbour.
  const descriptionId = useId();
  return (
    <Radio.Card
      checked={checked}
      radius="md"
      p="md"
      className={analysisPart('option')}
      aria-label={title}
      aria-describedby={descriptionId}
      onClick={onClick}
    >
      {icon}
      <span>
        <Text size="sm" fw={600} span display="block">
          {title}
        </Text>
        <Text size="sm" c="dimmed" span display="block" id={descriptionId}>
          {description}
        </Text>
      </span>
      <Radio.Indicator size="xs" />
    </Radio.Card>
  );
}
