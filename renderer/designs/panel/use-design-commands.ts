import { hashKey } from '@tanstack/react-query';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  useCreateDesignConnection,
  useDeleteDesignConnection,
  useUpdateDesignConnection,
} from '../../core/data/designs/design-connections.ts';
import type { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { designGraphSnapshotKey } from '../../core/data/designs/design-keys.ts';
import type { DesignLayoutSaver } from '../../core/data/designs/design-layout-saver.ts';
import type { DesignTagFilter } from '../../core/data/designs/design-tag-filter.ts';
import type { useUpdateDesign } from '../../core/data/designs/designs.ts';
import { DesignCommandHistory } from './command-history.ts';
import { type CommandTools, createDesignCommands } from './design-commands.ts';

type Options = {
  projectId: string;
  filter: DesignTagFilter;
  canWrite: boolean;
  graph: ReturnType<typeof useDesignGraphSnapshot>;
  layout: DesignLayoutSaver;
  updateDesign: ReturnType<typeof useUpdateDesign>['mutateAsync'];
};

/** The commands of one canvas, with the keys that undo and redo them. They stay the same functions. */
export function useDesignCommands({ projectId, filter, canWrite, graph, layout, updateDesign }: Options) {
  const tools: CommandTools = {
    projectId,
    canWrite,
    graph: graph.data,
    readGraph: async () => {
      const { data, error } = await graph.refetch();
      if (error || !data) throw error ?? new Error('The design graph could not be read');
      return data;
    },
    layout,
    updateDesign,
    createConnection: useCreateDesignConnection(projectId).mutateAsync,
    deleteConnection: useDeleteDesignConnection(projectId).mutateAsync,
    updateConnection: useUpdateDesignConnection(projectId).mutateAsync,
  };
  const latest = useRef(tools);
  const isLayoutPending = useRef(layout.isPending);
  useLayoutEffect(() => {
    latest.current = tools;
    isLayoutPending.current = layout.isPending;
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
      const { canWrite: mayWrite, layout: saver } = latest.current;
      const direction = event.shiftKey ? 'redo' : 'undo';
      if (!mayWrite || saver.failed || isLayoutPending.current || !history.canReplay(direction)) return;
      event.preventDefault();
      // The command has shown its own failure.
      history.replay(direction).catch(() => {});
    };
    window.addEventListener('keydown', pressKey);
    return () => window.removeEventListener('keydown', pressKey);
  }, [history]);

  return commands;
}

/** Here the undo keys belong to typed text or to an open dialog. */
const ownUndo =
  'input:not([type=range]), textarea, [contenteditable]:not([contenteditable=false]), [role=dialog]';
