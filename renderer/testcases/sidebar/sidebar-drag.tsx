import {
  type Active,
  DndContext,
  type DragEndEvent,
  type Over,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { IconFileText, IconFolderFilled } from '@tabler/icons-react';
import { type ReactNode, useState } from 'react';
import { noAnnouncements } from '../../core/controls/drag/no-announcements.ts';
import { descendantSectionIds } from '../../core/data/test-cases/section-tree.ts';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DragCard } from '../tree/drag/drag-card.tsx';

export type SidebarItem = { id: string; kind: 'section' | 'testcase'; title: string };

/** A null target is the top level for a section, and no section for a test case. */
export type MoveItem = (id: string, kind: SidebarItem['kind'], targetSectionId: string | null) => void;

/** Where a drop takes something out of all sections. */
export const topLevelZones = {
  all: 'all-droppable',
  none: 'none-droppable',
  sections: 'root-droppable',
} as const;

const isTopLevel = (id: unknown) => Object.values(topLevelZones).some((zone) => zone === id);

type Props = {
  sections: readonly TestCaseSection[];
  onMove?: MoveItem;
  children: ReactNode;
};

/** Moves sections and test cases into another section, by pointer only. */
export function SidebarDrag({ sections, onMove, children }: Props) {
  const { t } = useTranslation();
  const [dragged, setDragged] = useState<SidebarItem>();
  const [destination, setDestination] = useState('');
  // A click may slip by half a row: it would open nothing, and at an edge it would move things to another section.
  const sensors = useSensors(useSensor(PointerSensor, { activationConstraint: { distance: 15 } }));

  function finish(): void {
    setDragged(undefined);
    setDestination('');
  }

  function nameDestination(active: Active, over: Over | null): string {
    if (active.data.current?.kind !== 'testcase' || !over || over.id === active.id) return '';
    if (isTopLevel(over.id)) return t('testcases.noSection');
    return sections.find(({ id }) => id === over.id)?.title ?? '';
  }

  function drop({ active, over }: DragEndEvent): void {
    finish();
    if (!over || over.id === active.id) return;
    const { id, kind } = active.data.current as SidebarItem;
    const target = isTopLevel(over.id) ? null : String(over.id);
    if (kind === 'section' && target && descendantSectionIds(sections, id).includes(target)) return;
    onMove?.(id, kind, target);
  }

  return (
    <DndContext
      sensors={sensors}
      accessibility={{ announcements: noAnnouncements }}
      modifiers={[({ transform }) => ({ ...transform, x: 0 })]}
      onDragStart={({ active }) => setDragged(active.data.current as SidebarItem)}
      onDragOver={({ active, over }) => setDestination(nameDestination(active, over))}
      onDragEnd={drop}
      onDragCancel={finish}
    >
      {children}
      {dragged && (
        <DragCard
          icon={
            dragged.kind === 'section' ? (
              <IconFolderFilled size={16} color="#7950f2" aria-hidden />
            ) : (
              <IconFileText size={16} aria-hidden />
            )
          }
          title={dragged.title}
          destination={destination}
        />
      )}
    </DndContext>
  );
}
