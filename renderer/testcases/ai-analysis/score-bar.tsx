/*
 * Draws a score as a label, a number and a progress bar, all from one rounded value.
 */
import { Progress, Text } from '@mantine/core';
import { analysisPart } from './analysis-part.ts';

type Props = { label: string; score: number; color: string; className?: string };

/** A score from 0 to 100. */
export function ScoreBar({ label, score, color, className = '' }: Props) {
  // Rounded, then held within the range of the bar: 72.6 gives 73, 140 gives 100 and -5 gives 0.
  const value = Math.min(100, Math.max(0, Math.round(score)));
  return (
    <div className={`${analysisPart('score')} ${className}`.trimEnd()}>
      <Text size="sm" fw={600}>
        {label}
      </Text>
      <Text size="lg" fw={700} c={`var(--mantine-color-${color}-light-color)`}>
        {value}
      </Text>
      <Progress value={value} color={color} aria-label={label} />
    </div>
  );
}
