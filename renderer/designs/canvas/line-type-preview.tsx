import type { LineType } from '../../core/data/designs/design-connection-records.ts';
import { lineColor } from './design-edges.ts';

const paths: Record<LineType, string> = {
  SMOOTHSTEP: 'M2 14 H18 C22 14 22 4 28 4 H54',
  STRAIGHT: 'M2 14 L54 4',
  STEP: 'M2 14 H22 V4 H54',
  BEZIER: 'M2 14 C18 14 38 4 54 4',
};

export function LineTypePreview({ lineType, color }: { lineType: LineType; color: string }) {
  return (
    <svg width={56} height={18} viewBox="0 0 56 18" fill="none" aria-hidden>
      <path
        d={paths[lineType]}
        style={{ stroke: lineColor(color) }}
        strokeWidth={2}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  );
}
