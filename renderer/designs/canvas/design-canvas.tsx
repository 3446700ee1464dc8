import { IconMaximize } from '@tabler/icons-react';
import {
  Background,
  type Connection,
  ConnectionMode,
  ControlButton,
  Controls,
  ReactFlow,
  useOnViewportChange,
  useReactFlow,
  type Viewport,
} from '@xyflow/react';
import '@xyflow/react/dist/style.css';
import {
  type FocusEvent,
  type MouseEvent,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useReturnState } from '../../core/controls/focus/remembered-screens.tsx';
import { normalizeConnectionHandles } from '../../core/data/designs/design-connection-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesignFlowNode } from './canvas-nodes.ts';
import { CurrentDesign, CurrentDesignContext } from './current-design.ts';
import './design-canvas.css';
import { bringIntoSight } from './bring-into-sight.ts';
import type { DesignCanvasProps, DesignEdge } from './design-canvas-props.ts';
import { DesignConnectionEdge } from './design-connection-edge.tsx';
import { DesignNode } from './design-node.tsx';
import { EdgeActionsContext } from './edge-actions.ts';
import { SkipCanvas } from './skip-canvas.tsx';
import { useNodes } from './use-nodes.ts';
import { useWholeView } from './use-whole-view.ts';
import { fitViewOptions, viewOfMiddle } from './whole-view.ts';

const nodeTypes = { designNode: DesignNode };
const edgeTypes = { buttonEdge: DesignConnectionEdge };
const drawnWholeUpTo = 100;
/** From here on out nobody can read a title. */
const farZoom = 0.1;
const noEdges: DesignEdge[] = [];

type LeftView = { viewport?: Viewport; wasWhole: boolean; choice?: string };
const firstView: LeftView = { wasWhole: true };
const neverLeft = (): { view: LeftView } => ({ view: firstView });

export function DesignCanvas(props: DesignCanvasProps) {
  const { readOnly = false, edges = noEdges, choice, onDesignSelect, onOpenDesignMenu, onCanvasMove } = props;
  const { t } = useTranslation();
  const root = useRef<HTMLDivElement>(null);
  const [current] = useState(() => new CurrentDesign());
  const { nodes, ...nodeHandlers } = useNodes(props);
  const flow = useReactFlow();
  // Who comes back from a design's page goes on where they were.
  const [left] = useReturnState('design-canvas', useState(neverLeft)[0]);
  const [{ viewport, wasWhole }] = useState(
    choice !== undefined && left.view.choice === choice ? left.view : firstView,
  );
  const isLarge = nodes.length > drawnWholeUpTo;
  const [firstViewport] = useState(() => {
    if (wasWhole) return isLarge ? viewOfMiddle(nodes) : undefined;
    return viewport;
  });

  // Title bars take the zoom from CSS to keep their size, so that zooming redraws no node.
  const followZoom = useCallback(({ zoom }: Viewport) => {
    const value = String(zoom);
    const style = root.current?.style;
    if (style?.getPropertyValue('--design-zoom') !== value) style?.setProperty('--design-zoom', value);
    root.current?.toggleAttribute('data-far', zoom < farZoom);
  }, []);
  useOnViewportChange({ onChange: followZoom, onEnd: followZoom });
  useLayoutEffect(() => {
    if (firstViewport) followZoom(firstViewport);
  }, [firstViewport, followZoom]);

  // The widget takes over other nodes a moment later, and would draw all the former ones till then.
  const [drawsAll, setDrawsAll] = useState(!isLarge);
  useEffect(() => setDrawsAll(!isLarge), [isLarge]);
  const { isWhole, minZoom, showWhole } = useWholeView(root, flow, {
    designs: props.designs,
    nodes: isLarge ? null : nodes,
    positions: props.positions,
    choice,
    isReading: props.isReading === true,
    isWholeAtFirst: wasWhole,
    leftZoom: viewport?.zoom,
  });

  const { getViewport } = flow;
  useLayoutEffect(
    () => () => {
      left.view = { viewport: getViewport(), wasWhole: isWhole.current, choice };
    },
    [left, getViewport, isWhole, choice],
  );

  const shownEdges = useMemo(() => edges.map(normalizeConnectionHandles), [edges]);
  const titles = useMemo(() => new Map(props.designs.map(({ id, title }) => [id, title])), [props.designs]);
  const { onEdgeDelete, onEdgeStyleChange } = props;
  const edgeActions = useMemo(
    () => ({ readOnly, titles, edges, onEdgeDelete, onEdgeStyleChange }),
    [readOnly, titles, edges, onEdgeDelete, onEdgeStyleChange],
  );

  const isValidConnection = useCallback(
    ({ source, target }: Connection | DesignEdge) =>
      source !== target && !edges.some((edge) => edge.source === source && edge.target === target),
    [edges],
  );
  const connect = ({ source, target, sourceHandle, targetHandle }: Connection) =>
    props.onConnect?.(normalizeConnectionHandles({ source, target, sourceHandle, targetHandle }));

  const openMenu = (event: MouseEvent, { data }: DesignFlowNode) => {
    const { target, currentTarget } = event;
    if (readOnly || !onOpenDesignMenu) return;
    if (target instanceof Element && target.closest('input, textarea, [contenteditable]')) return;
    event.preventDefault();
    onOpenDesignMenu(data.design, { x: event.clientX, y: event.clientY }, currentTarget as HTMLElement);
  };

  const labels = useMemo(
    () => ({
      'controls.ariaLabel': t('caseScreens.canvas.controls'),
      'controls.zoomIn.ariaLabel': t('caseScreens.canvas.zoomIn'),
      'controls.zoomOut.ariaLabel': t('caseScreens.canvas.zoomOut'),
    }),
    [t],
  );

  return (
    <CurrentDesignContext value={current}>
      <EdgeActionsContext value={edgeActions}>
        <SkipCanvas />
        <ReactFlow<DesignFlowNode, DesignEdge>
          ref={root}
          className="vostrel-design-canvas"
          nodes={nodes}
          edges={shownEdges}
          nodeTypes={nodeTypes}
          edgeTypes={edgeTypes}
          {...nodeHandlers}
          onFocus={({ target }: FocusEvent) => {
            const id = target.closest<HTMLElement>('.react-flow__node')?.dataset.id;
            if (id) current.set(id);
            else if (!target.matches('.vostrel-design-edge')) return;
            if (root.current && target.matches(':focus-visible')) bringIntoSight(flow, root.current, target);
          }}
          // Also called when the design's own button is pressed by keyboard.
          onNodeClick={(_event, { data }) => onDesignSelect?.(data.design)}
          onNodeContextMenu={openMenu}
          onMove={onCanvasMove}
          onConnect={connect}
          isValidConnection={isValidConnection}
          connectionMode={ConnectionMode.Loose}
          connectionRadius={60}
          nodesDraggable={!readOnly}
          nodesConnectable={!readOnly}
          // Designs and lines handle focus and keys themselves.
          nodesFocusable={false}
          edgesFocusable={false}
          elementsSelectable={false}
          disableKeyboardA11y
          deleteKeyCode={null}
          selectionKeyCode={null}
          defaultViewport={firstViewport}
          fitView={!firstViewport}
          fitViewOptions={fitViewOptions}
          minZoom={minZoom}
          maxZoom={2}
          zoomOnScroll={false}
          panOnScroll
          // In a small flow everything can be reached by the keyboard at once; a large one must stay quick.
          onlyRenderVisibleElements={isLarge || !drawsAll}
          ariaLabelConfig={labels}
        >
          <Background gap={16} size={1} />
          <Controls showInteractive={false} showFitView={false}>
            <ControlButton
              aria-label={t('caseScreens.canvas.fit')}
              title={t('caseScreens.canvas.fit')}
              onClick={showWhole}
            >
              <IconMaximize aria-hidden />
            </ControlButton>
          </Controls>
        </ReactFlow>
      </EdgeActionsContext>
    </CurrentDesignContext>
  );
}
