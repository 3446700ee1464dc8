import type { Connection, XYPosition } from '@xyflow/react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { ConnectionStyle, DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type {
  useCreateDesignConnection,
  useDeleteDesignConnection,
  useUpdateDesignConnection,
} from '../../core/data/designs/design-connections.ts';
import type { DesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import type { useDesignLayoutSaver } from '../../core/data/designs/design-layout-saver.ts';
import type { Design, DesignLayout } from '../../core/data/designs/design-records.ts';
import type { useChangeDesignInPlace } from '../../core/data/designs/designs.ts';
import type { DesignGraphVersion } from '../../core/data/version-tokens.ts';
import { showApiErrorModal } from '../../core/errors/show-api-error-modal.tsx';
import { RequestFailure } from '../../core/transport/request-failure.ts';
import type { DesignEdge } from '../canvas/design-canvas-props.ts';
import { type DesignCommandHistory, OutdatedCommandError, type UndoableCommand } from './command-history.ts';

/** What commands work with, as it is when they run and not when they were made. */
export type CommandTools = {
  projectId: string;
  canWrite: boolean;
  graph: DesignGraphSnapshot | undefined;
  /** Reads the graph again, so that a command sees what others have done meanwhile. */
  readGraph: () => Promise<DesignGraphSnapshot>;
  saveLayout: ReturnType<typeof useDesignLayoutSaver>['mutateAsync'];
  updateDesign: ReturnType<typeof useChangeDesignInPlace>['mutateAsync'];
  createConnection: ReturnType<typeof useCreateDesignConnection>['mutateAsync'];
  deleteConnection: ReturnType<typeof useDeleteDesignConnection>['mutateAsync'];
  updateConnection: ReturnType<typeof useUpdateDesignConnection>['mutateAsync'];
};

type Change<Seen, Value> = {
  /** The record as the user saw it when they changed it. */
  seen: Seen;
  before: Value;
  after: Value;
  /** Answers undefined when what the command has changed is gone. */
  find: (graph: DesignGraphSnapshot) => Seen | undefined;
  read: (record: Seen) => Value;
  write: (value: Value, seen: Seen, graph: DesignGraphSnapshot) => Promise<unknown>;
  conflict?: MessageKey;
};

/** What the user does on the canvas, as writes that can be taken back. */
export function createDesignCommands(tools: () => CommandTools, history: DesignCommandHistory) {
  /** Connections that were deleted and drawn again have new ids, which older commands don't know. */
  const renewedIds = new Map<string, string>();
  const presentId = (id: string): string => {
    const next = renewedIds.get(id);
    return next === undefined ? id : presentId(next);
  };
  const graphVersion = () => tools().graph?.snapshotVersion ?? ('' as DesignGraphVersion);
  const connectionOf = (graph: DesignGraphSnapshot | undefined, id: string) =>
    graph?.connections.find((connection) => connection.id === presentId(id));

  /** Sets a value, and later puts it back only where nobody else has set another. */
  const changeCommand = <Seen, Value>(change: Change<Seen, Value>): UndoableCommand => {
    const { seen, before, after, find, read, write, conflict } = change;
    let isDone = false;
    const replace = async (left: Value, next: Value) => {
      const graph = await tools().readGraph();
      const record = find(graph);
      mustBeAsLeft(record && read(record), left, conflict);
      if (record) await write(next, record, graph);
    };
    return {
      undo: () => replace(after, before),
      redo: async () => {
        if (isDone) return replace(before, after);
        const { graph } = tools();
        if (!graph) throw new Error('There is no design graph yet');
        await write(after, seen, graph);
        isDone = true;
      },
    };
  };

  /** The saver tells of its own failures. */
  const changeLayout = <Value extends Partial<DesignLayout>>(seen: Design, before: Value, after: Value) => {
    const command = changeCommand<Design, Value>({
      seen,
      before,
      after,
      find: (graph) => designOf(graph, seen.id),
      read: (design) => design as Design & Value,
      write: (change, design, { workspaceRevision }) =>
        tools().saveLayout({ seen: design, change, workspaceRevision }),
    });
    history.run(command).catch(() => {});
  };

  return {
    changeNodeSizeWithUndo: (id: string, nodeSize: number) => {
      const { canWrite, graph } = tools();
      const design = designOf(graph, id);
      if (!canWrite || !design || design.nodeSize === nodeSize) return;
      changeLayout(design, { nodeSize: design.nodeSize }, { nodeSize });
    },

    moveDesignWithUndo: (id: string, position: XYPosition, start: XYPosition) => {
      const { canWrite, graph } = tools();
      const design = designOf(graph, id);
      if (!canWrite || !design || (position.x === start.x && position.y === start.y)) return;
      const place = ({ x, y }: XYPosition) => ({ canvasX: x, canvasY: y });
      // A quick second move begins where the first has ended, whatever the graph still says.
      const seen = design.canvasX === null ? design : { ...design, ...place(start) };
      changeLayout(seen, place(start), place(position));
    },

    /** `seen` is the design as it was when its title was opened: somebody else may have changed it since. */
    renameDesignWithUndo: async (seen: Design, title: string) => {
      if (!tools().canWrite || title === seen.title) return;
      const command = changeCommand<Design, string>({
        seen,
        before: seen.title,
        after: title,
        find: (graph) => designOf(graph, seen.id),
        read: (design) => design.title,
        write: (next, design) => tools().updateDesign({ seen: design, change: { title: next } }),
      });
      await history.run(command);
    },

    connectDesignsWithUndo: ({ source, target, sourceHandle, targetHandle }: Connection) => {
      if (!tools().canWrite || !tools().graph) return;
      let created: DesignConnection | undefined;
      const command: UndoableCommand = {
        redo: async () => {
          const former = created;
          created = await tools().createConnection({
            projectId: tools().projectId,
            sourceDesignId: source,
            targetDesignId: target,
            sourceHandle,
            targetHandle,
            expectedVersion: graphVersion(),
          });
          if (former) renewedIds.set(former.id, created.id);
        },
        undo: async () => {
          if (!created) return;
          const current = connectionOf(await tools().readGraph(), created.id);
          mustBeAsLeft(current, styleOf(created), graphConflict);
          await tools().deleteConnection({ seen: current ?? created, expectedVersion: graphVersion() });
        },
      };
      history.run(command).catch(() => {});
    },

    changeConnectionStyleWithUndo: async ({ id }: DesignEdge, style: ConnectionStyle) => {
      const connection = connectionOf(tools().graph, id);
      if (!tools().canWrite || !connection) return;
      const command = changeCommand<DesignConnection, ConnectionStyle>({
        seen: connection,
        before: styleOf(connection),
        after: styleOf(style),
        find: (graph) => connectionOf(graph, id),
        read: styleOf,
        write: (next, seen) => tools().updateConnection({ seen, change: changedStyle(seen, next) }),
        conflict: graphConflict,
      });
      await history.run(command);
    },

    deleteConnectionFromCanvas: ({ id }: DesignEdge) => {
      const seen = connectionOf(tools().graph, id);
      if (!tools().canWrite || !seen) return;
      tools()
        .deleteConnection({ seen, expectedVersion: graphVersion() })
        .catch(() => {});
      history.clear();
    },
  };
}

const graphConflict = 'api.error.designGraph.versionConflict';

const designOf = (graph: DesignGraphSnapshot | undefined, id: string) =>
  graph?.designs.find((design) => design.id === id);

const styleOf = ({ color, lineType }: ConnectionStyle): ConnectionStyle => ({ color, lineType });

/** What stays the same is nobody's change, and must not undo a colleague's. */
const changedStyle = (seen: ConnectionStyle, { color, lineType }: ConnectionStyle) => ({
  ...(color !== seen.color && { color }),
  ...(lineType !== seen.lineType && { lineType }),
});

/** Records count as equal when they agree in all that the command has set. */
function mustBeAsLeft<Value>(
  current: Value | undefined,
  left: Value,
  messageKey: MessageKey = 'api.error.design.versionConflict',
): void {
  const isSame =
    typeof left === 'object' && left !== null
      ? Object.entries(left).every(([key, value]) => current?.[key as keyof Value] === value)
      : current === left;
  if (isSame) return;
  showApiErrorModal(new RequestFailure('Changed by somebody else', { status: 409, data: { messageKey } }));
  throw new OutdatedCommandError();
}
