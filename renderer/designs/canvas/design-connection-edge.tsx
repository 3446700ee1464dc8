import { ActionIcon, Popover } from '@mantine/core';
import { IconPalette, IconTrash } from '@tabler/icons-react';
import {
  BaseEdge,
  type EdgeProps,
  EdgeToolbar,
  getBezierPath,
  getSmoothStepPath,
  getStraightPath,
} from '@xyflow/react';
import { type KeyboardEvent, memo, useContext, useEffect, useRef, useState } from 'react';
import {
  type ConnectionStyle,
  DESIGN_CONNECTION_STYLE,
} from '../../core/data/designs/design-connection-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ConnectionStyleForm } from './connection-style-form.tsx';
import { useTabIndex } from './current-design.ts';
import type { DesignEdge } from './design-canvas-props.ts';
import { lineColor, lineWidth } from './design-edges.ts';
import { EdgeActionsContext } from './edge-actions.ts';

/** A line with its buttons, which are there while it is pointed at or has the focus. */
export const DesignConnectionEdge = memo(function DesignConnectionEdge(props: EdgeProps<DesignEdge>) {
  const { id, source, target, data, style, markerEnd } = props;
  const { readOnly, titles, edges, onEdgeDelete, onEdgeStyleChange } = useContext(EdgeActionsContext);
  const { t } = useTranslation();
  const tabIndex = useTabIndex(source, target);
  const line = useRef<SVGGElement>(null);
  const [isFocused, setIsFocused] = useState(false);
  const [isStyling, setIsStyling] = useState(false);
  const [isPointed, point] = usePointed();
  const [path, x, y] = pathOf(props);
  const color = colorOf(style?.stroke);
  const name = `${titles.get(source) ?? ''} → ${titles.get(target) ?? ''}`;

  const drawn = (
    <BaseEdge
      path={path}
      style={{ ...style, stroke: lineColor(color), strokeWidth: lineWidth(isFocused ? 2 : 1) }}
      markerEnd={markerEnd}
      interactionWidth={readOnly ? 0 : 36}
    />
  );
  if (readOnly) return drawn;

  const isPending = data?.optimistic ?? false;
  const edge = edges.find((one) => one.id === id);
  const remove = () => {
    if (isPending || !edge) return;
    // The line takes the focus with it; on the design a second press of the key deletes nothing.
    focusDesign(line.current, source);
    onEdgeDelete?.(edge);
  };
  const pressKey = (event: KeyboardEvent) => {
    if (event.target !== line.current) return;
    if (event.key === 'Delete' || event.key === 'Backspace') remove();
    else if ((event.key === 'Enter' || event.key === ' ') && !isPending) setIsStyling(true);
    else return;
    event.preventDefault();
  };
  const save = (next: ConnectionStyle) => {
    setIsStyling(false);
    if (edge) return onEdgeStyleChange?.(edge, next);
  };

  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements lint/a11y/noInteractiveElementToNoninteractiveRole: it is a line of a drawing. */}
      <g
        ref={line}
        className="vostrel-design-edge"
        role="group"
        tabIndex={tabIndex}
        aria-label={name}
        aria-keyshortcuts="Enter Delete"
        onClick={() => {
          line.current?.focus();
          setIsFocused(true);
        }}
        // After a click in its dialog the focus comes back as well, but nobody looks for the buttons then.
        onFocus={({ target }) => setIsFocused(target.matches(':focus-visible'))}
        onBlur={() => setIsFocused(false)}
        onKeyDown={pressKey}
        onPointerEnter={() => point(true)}
        onPointerLeave={() => point(false)}
      >
        {drawn}
      </g>
      {(isPointed || isFocused || isStyling) && (
        <EdgeToolbar
          edgeId={id}
          x={x}
          y={y}
          isVisible
          className="vostrel-design-edge__toolbar nodrag nopan"
          style={{ zIndex: 3000 }}
          onPointerEnter={() => point(true)}
          onPointerLeave={() => point(false)}
        >
          <Popover
            opened={isStyling}
            onChange={setIsStyling}
            trapFocus
            onExitTransitionEnd={() => {
              line.current?.focus();
              // The pointer may have been over the dialog, which goes without telling that it was left.
              point(false);
            }}
            position="bottom"
            withArrow
          >
            <Popover.Target>
              <ActionIcon
                radius="xl"
                variant="default"
                aria-label={`${t('designs.connectionStyle')}: ${name}`}
                title={t('designs.connectionStyle')}
                disabled={isPending}
                onClick={() => setIsStyling((isOpen) => !isOpen)}
              >
                <IconPalette size={16} aria-hidden />
              </ActionIcon>
            </Popover.Target>
            <Popover.Dropdown miw={240} data-design-selection-preserve>
              <ConnectionStyleForm
                formId={`design-connection-style-${id}`}
                color={color}
                lineType={data?.lineType ?? DESIGN_CONNECTION_STYLE.lineType}
                onSubmit={save}
              />
            </Popover.Dropdown>
          </Popover>
          <ActionIcon
            radius="xl"
            variant="default"
            c="red"
            aria-label={`${t('designs.connectionDelete')}: ${name}`}
            title={t('designs.connectionDelete')}
            disabled={isPending}
            onClick={remove}
          >
            <IconTrash size={16} aria-hidden />
          </ActionIcon>
        </EdgeToolbar>
      )}
    </>
  );
});

/** Stays true for a moment, as the pointer leaves the line on its way to the buttons. */
function usePointed() {
  const [isPointed, setIsPointed] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const point = (isOver: boolean) => {
    clearTimeout(timer.current);
    if (isOver) setIsPointed(true);
    else timer.current = setTimeout(() => setIsPointed(false), 120);
  };
  return [isPointed, point] as const;
}

function focusDesign(line: Element | null, designId: string): void {
  line
    ?.closest('.react-flow')
    ?.querySelector<HTMLElement>(
      `.react-flow__node[data-id="${CSS.escape(designId)}"] .vostrel-design-node__frame`,
    )
    ?.focus({ preventScroll: true });
}

function pathOf(props: EdgeProps<DesignEdge>): [path: string, x: number, y: number, ...number[]] {
  const lineType = props.data?.lineType ?? DESIGN_CONNECTION_STYLE.lineType;
  if (lineType === 'STRAIGHT') return getStraightPath(props);
  if (lineType === 'BEZIER') return getBezierPath(props);
  return getSmoothStepPath({ ...props, borderRadius: lineType === 'STEP' ? 0 : 8 });
}

const colorOf = (stroke: string | undefined) =>
  stroke && /^#[0-9a-f]{6}$/i.test(stroke) ? stroke : DESIGN_CONNECTION_STYLE.color;
