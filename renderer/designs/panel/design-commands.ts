import type { Connection, XYPosition } from '@xyflow/react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { ConnectionStyle, DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type {
  useCreateDesignConnection,
  useDeleteDesignConnection,
  useUpdateDesignConnection,
} from '../../core/data/designs/design-connections.ts';
import type { DesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import type { DesignLayoutSaver } from '../../core/data/designs/design-layout-saver.ts';
import type { Design, DesignLayout } from '../../core/data/designs/design-records.ts';
import type { useUpdateDesign } from '../../core/data/designs/designs.ts';
import type { DesignGraphVersion } from '../../core/data/version-tokens.ts';
import { showApiErrorModal } from '../../core/errors/show-api-error-modal.tsx';
import { serviceLikeError } from '../../core/transport/service-like-error.ts';
import type { DesignEdge } from '../canvas/design-canvas-props.ts';
import { type DesignCommandHistory, OutdatedCommandError, type UndoableCommand } from './command-history.ts';

/** What commands work with, as it is when they run and not when they were made. */
export type CommandTools = {
  projectId: string;
  canWrite: boolean;
  graph: DesignGraphSnapshot | undefined;
  /** Reads the graph again, so that a command sees what others have done meanwhile. */
  readGraph: () => Promise<DesignGraphSnapshot>;
  layout: Pick<DesignLayoutSaver, 'drafts' | 'failed' | 'saveAsync'>;
  updateDesign: ReturnType<typeof useUpdateDesign>['mutateAsync'];
  createConnection: ReturnType<typeof useCreateDesignConnection>['mutateAsync'];
  deleteConnection: ReturnType<typeof useDeleteDesignConnection>['mutateAsync'];
  updateConnection: ReturnType<typeof useUpdateDesignConnection>['mutateAsync'];
};

type Change<Value> = {
  before: Value;
  after: Value;
  /** Undefined when what the command has changed is gone. */
  read: (graph: DesignGraphSnapshot) => Value | undefined;
  /** The graph is the one that was read last, with the versions to name. */
  write: (value: Value, graph: DesignGraphSnapshot) => Promise<unknown>;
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

  const saveDesignLayoutChange = async (id: string, payload: DesignLayout, graph: DesignGraphSnapshot) => {
    const { canWrite, layout } = tools();
    if (!canWrite || layout.failed) throw new Error('The layout cannot be changed now');
    await layout.saveAsync({ id, payload, expectedWorkspaceRevision: graph.workspaceRevision });
  };

  /** Sets a value, and later puts it back only where nobody else has set another. */
  const changeCommand = <Value>({ before, after, read, write, conflict }: Change<Value>): UndoableCommand => {
    let isDone = false;
    const replace = async (left: Value, next: Value) => {
      const graph = await tools().readGraph();
      mustBeAsLeft(read(graph), left, conflict);
      await write(next, graph);
    };
    return {
      undo: () => replace(after, before),
      redo: async () => {
        if (isDone) return replace(before, after);
        const { graph } = tools();
        if (!graph) throw new Error('There is no design graph yet');
        await write(after, graph);
        isDone = true;
      },
    };
  };

  return {
    /** The saver shows its own failures. */
    changeNodeSizeWithUndo: (id: string, nodeSize: number) => {
      const { canWrite, graph, layout } = tools();
      const design = designOf(graph, id);
      if (!canWrite || !design) return;
      const before = layout.drafts.get(id)?.nodeSize ?? design.nodeSize;
      if (before === nodeSize) return;
      const command = changeCommand<number | null>({
        before,
        after: nodeSize,
        read: (current) => designOf(current, id)?.nodeSize,
        write: (size, current) => saveDesignLayoutChange(id, { nodeSize: size }, current),
      });
      history.run(command).catch(() => {});
    },

    moveDesignWithUndo: (id: string, position: XYPosition, start: XYPosition) => {
      const { canWrite, graph } = tools();
      if (!canWrite || !designOf(graph, id)) return;
      if (position.x === start.x && position.y === start.y) return;
      const place = ({ x, y }: XYPosition) => ({ canvasX: x, canvasY: y });
      const command = changeCommand<Pick<Design, 'canvasX' | 'canvasY'>>({
        before: place(start),
        after: place(position),
        read: (current) => designOf(current, id),
        write: (next, current) => saveDesignLayoutChange(id, next, current),
      });
      history.run(command).catch(() => {});
    },

    renameDesignWithUndo: async ({ id, title: before }: Design, title: string) => {
      if (!tools().canWrite || title === before) return;
      const command = changeCommand<string>({
        before,
        after: title,
        read: (current) => designOf(current, id)?.title,
        write: async (next, graph) => {
          const design = designOf(graph, id);
          if (!design) throw new Error('Design no longer exists');
          const payload = { title: next, expectedUpdatedAt: design.updatedAt };
          await tools().updateDesign({ id, payload });
        },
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
          await tools().deleteConnection({ id: created.id, expectedVersion: graphVersion() });
        },
      };
      history.run(command).catch(() => {});
    },

    changeConnectionStyleWithUndo: async ({ id }: DesignEdge, style: ConnectionStyle) => {
      const connection = connectionOf(tools().graph, id);
      if (!tools().canWrite || !connection) return;
      const command = changeCommand<ConnectionStyle>({
        before: styleOf(connection),
        after: styleOf(style),
        read: (current) => connectionOf(current, id),
        write: (next) =>
          tools().updateConnection({
            id: presentId(id),
            payload: { ...next, expectedVersion: graphVersion() },
          }),
        conflict: graphConflict,
      });
      await history.run(command);
    },

    deleteConnectionFromCanvas: ({ id }: DesignEdge) => {
      if (!tools().canWrite || !tools().graph) return;
      tools()
        .deleteConnection({ id, expectedVersion: graphVersion() })
        .catch(() => {});
      history.clear();
    },
  };
}

const graphConflict = 'api.error.designGraph.versionConflict';

const designOf = (graph: DesignGraphSnapshot | undefined, id: string) =>
  graph?.designs.find((design) => design.id === id);

const styleOf = ({ color, lineType }: ConnectionStyle): ConnectionStyle => ({ color, lineType });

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
  showApiErrorModal(serviceLikeError('Changed by somebody else', 409, { messageKey }));
  throw new OutdatedCommandError();
}
