import { IconCheck } from '@tabler/icons-react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { DesignThumbnail } from './design-thumbnail.tsx';

type Props = {
  designs: readonly Design[];
  selectedIds: readonly string[];
  onToggle: (design: Design) => void;
};

export function DesignCards({ designs, selectedIds, onToggle }: Props) {
  const selected = new Set(selectedIds);
  return (
    <div className="vostrel-testcase-design-picker__cards">
      {designs.map((design) => (
        <button
          key={design.id}
          type="button"
          className="vostrel-testcase-design-picker__card"
          aria-pressed={selected.has(design.id)}
          onClick={() => onToggle(design)}
        >
          <DesignThumbnail imageUrl={design.imageUrl} />
          <span className="vostrel-testcase-design-picker__box">
            {selected.has(design.id) && <IconCheck size={14} stroke={3} aria-hidden />}
          </span>
          <span className="vostrel-testcase-design-picker__caption" title={design.title}>
            {design.title}
          </span>
        </button>
      ))}
    </div>
  );
}
