/** A design as the graph needs it, whichever record it comes from. */
export type FlowGraphDesign = { id: string; title: string; imageUrl?: string; displayOrder: number };

export type FlowGraphConnection = {
  id: string;
  sourceDesignSnapshotId: string;
  targetDesignSnapshotId: string;
};

export const FLOW_GRAPH_LAYOUT = { nodeWidth: 120, nodeHeight: 56, columnGap: 32, rowGap: 24 };

export type PlacedDesign<Design = FlowGraphDesign> = Design & { x: number; y: number };

export type FlowGraphLayout<Design = FlowGraphDesign> = {
  designs: PlacedDesign<Design>[];
  byId: ReadonlyMap<string, PlacedDesign<Design>>;
  width: number;
  height: number;
};

/** Places designs in columns, so that lines lead from left to right as far as the flow has no cycles. */
export function layoutArchivedFlowGraph<Design extends Pick<FlowGraphDesign, 'id' | 'displayOrder'>>(
  designs: readonly Design[],
  connections: readonly FlowGraphConnection[],
  nodeWidth: number,
  nodeHeight: number,
): FlowGraphLayout<Design> {
  const columnWidth = nodeWidth + FLOW_GRAPH_LAYOUT.columnGap;
  const rowHeight = nodeHeight + FLOW_GRAPH_LAYOUT.rowGap;
  const layers = layersOf(designs, connections);
  const columns = Map.groupBy(designs, ({ id }) => layers.get(id) ?? 0);
  const lastLayer = Math.max(0, ...columns.keys());
  const mostRows = Math.max(1, ...[...columns.values()].map((column) => column.length));

  const placed = [...columns]
    .sort(([a], [b]) => a - b)
    .flatMap(([layer, column]) =>
      column
        .toSorted((a, b) => a.displayOrder - b.displayOrder || a.id.localeCompare(b.id))
        .map(
          (design, row): PlacedDesign<Design> => ({
            ...design,
            x: layer * columnWidth,
            y: row * rowHeight,
          }),
        ),
    );
  return {
    designs: placed,
    byId: new Map(placed.map((design) => [design.id, design])),
    width: lastLayer * columnWidth + nodeWidth,
    height: mostRows * rowHeight - FLOW_GRAPH_LAYOUT.rowGap,
  };
}

/** The longest way to each design from one that nothing leads to; those caught in a cycle follow, one by one. */
function layersOf(
  designs: readonly Pick<FlowGraphDesign, 'id'>[],
  connections: readonly FlowGraphConnection[],
): Map<string, number> {
  const successors = new Map(designs.map(({ id }) => [id, [] as string[]]));
  const open = new Map(designs.map(({ id }) => [id, 0]));
  for (const { sourceDesignSnapshotId: source, targetDesignSnapshotId: target } of connections) {
    if (!successors.has(source) || !successors.has(target)) continue;
    successors.get(source)?.push(target);
    open.set(target, (open.get(target) ?? 0) + 1);
  }

  const queue = [...open].filter(([, count]) => count === 0).map(([id]) => id);
  const layers = new Map(queue.map((id) => [id, 0]));
  // The queue grows while it is read.
  for (const id of queue) {
    const next = (layers.get(id) ?? 0) + 1;
    for (const successor of successors.get(id) ?? []) {
      layers.set(successor, Math.max(layers.get(successor) ?? 0, next));
      const left = (open.get(successor) ?? 0) - 1;
      open.set(successor, left);
      if (left === 0) queue.push(successor);
    }
  }

  let last = Math.max(0, ...layers.values());
  for (const { id } of designs) {
    if (!layers.has(id)) layers.set(id, ++last);
  }
  return layers;
}
