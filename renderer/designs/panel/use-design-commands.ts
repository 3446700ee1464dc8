import { hashKey, useQueryClient } from '@tanstack/react-query';
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  useCreateDesignConnection,
  useDeleteDesignConnection,
  useUpdateDesignConnection,
} from '../../core/data/designs/design-connections.ts';
import type { DesignGraphSnapshot, useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { designGraphSnapshotKey } from '../../core/data/designs/design-keys.ts';
import { useDesignLayoutSaver } from '../../core/data/designs/design-layout-saver.ts';
import type { DesignTagFilter } from '../../core/data/designs/design-tag-filter.ts';
import { useChangeDesignInPlace } from '../../core/data/designs/designs.ts';
import { DesignCommandHistory } from './command-history.ts';
import { type CommandTools, createDesignCommands } from './design-commands.ts';

type Options = {
  projectId: string;
  filter: DesignTagFilter;
  canWrite: boolean;
  graph: ReturnType<typeof useDesignGraphSnapshot>;
  /** What isn't shown hears no keys. */
  canvas: RefObject<HTMLElement | null>;
};

/** The commands of one canvas, with the keys that undo and redo them. They stay the same functions. */
export function useDesignCommands({ projectId, filter, canWrite, graph, canvas }: Options) {
  const client = useQueryClient();
  const tools: CommandTools = {
    projectId,
    canWrite,
    graph: graph.data,
    readGraph: async () => {
      const { error } = await graph.refetch();
      // What the canvas shows may still have own changes over what a colleague has stored by now.
      const data = client.getQueryData<DesignGraphSnapshot>(designGraphSnapshotKey(projectId, filter));
      if (error || !data) throw error ?? new Error('The design graph could not be read');
      return data;
    },
    saveLayout: useDesignLayoutSaver(projectId).mutateAsync,
    updateDesign: useChangeDesignInPlace(projectId).mutateAsync,
    createConnection: useCreateDesignConnection(projectId).mutateAsync,
    deleteConnection: useDeleteDesignConnection(projectId).mutateAsync,
    updateConnection: useUpdateDesignConnection(projectId).mutateAsync,
  };
  const latest = useRef(tools);
  useLayoutEffect(() => {
    latest.current = tools;
  });
  const [history] = useState(() => new DesignCommandHistory());
  const [commands] = useState(() => createDesignCommands(() => latest.current, history));

  const shown = hashKey(designGraphSnapshotKey(projectId, filter));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another selection of designs has its own history.
  useEffect(() => history.clear(), [history, shown]);

  useEffect(() => {
    const pressKey = (event: KeyboardEvent) => {
      if (event.key.toLowerCase() !== 'z' || !(event.metaKey || event.ctrlKey) || event.altKey) return;
      if (event.target instanceof Element && event.target.closest(ownUndo)) return;
      if (!latest.current.canWrite || !canvas.current?.checkVisibility()) return;
      const direction = event.shiftKey ? 'redo' : 'undo';
      if (!history.canReplay(direction)) return;
      event.preventDefault();
      // The command has shown its own failure.
      history.replay(direction).catch(() => {});
    };
    window.addEventListener('keydown', pressKey);
    return () => window.removeEventListener('keydown', pressKey);
  }, [history, canvas]);

  return commands;
}

/** Here the undo keys belong to typed text or to an open dialog. */
const ownUndo =
  'input:not([type=range]), textarea, [contenteditable]:not([contenteditable=false]), [role=dialog]';
