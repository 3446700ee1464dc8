import { IconCheck, IconDotsVertical, IconInfoCircle } from '@tabler/icons-react';
import { Handle, type NodeProps, Position } from '@xyflow/react';
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  memo,
  useEffect,
  useRef,
  useState,
} from 'react';
import { useReturnFocus } from '../../core/controls/focus/remembered-screens.tsx';
import { CONNECTION_HANDLES } from '../../core/data/designs/design-connection-records.ts';
import { designNodeSize, NODE_SIZES, shownNodeSize } from '../../core/data/designs/design-node-size.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesignFlowNode } from './canvas-nodes.ts';
import { useTabIndex } from './current-design.ts';
import './design-node.css';
import { DesignNodeImage } from './design-node-image.tsx';
import { DesignNodeTitle } from './design-node-title.tsx';
import { imageAspect, rememberImageAspect } from './image-aspects.ts';

const sides = { t: Position.Top, b: Position.Bottom, l: Position.Left, r: Position.Right };

export const DesignNode = memo(function DesignNode({ id, data, selected }: NodeProps<DesignFlowNode>) {
  const { design, readOnly, isContextMenuOpen, onViewDetails, onOpenDesignMenu } = data;
  const { imageUrl } = design;
  const { t } = useTranslation();
  const tabIndex = useTabIndex(id);
  const frame = useReturnFocus<HTMLButtonElement>(id);
  const menuButton = useRef<HTMLButtonElement>(null);
  const storedSize = shownNodeSize(design);
  const [nodeSize, setNodeSize] = useState(storedSize);
  useEffect(() => setNodeSize(storedSize), [storedSize]);
  const [, setLoadedAspect] = useState<number>();
  const { width } = designNodeSize({ nodeSize });
  const height = width / imageAspect(imageUrl);

  const openMenu = (opener: HTMLElement, pointer?: MouseEvent) => {
    const { left, bottom } = (menuButton.current ?? opener).getBoundingClientRect();
    const anchor = pointer ? { x: pointer.clientX, y: pointer.clientY } : { x: left, y: bottom };
    onOpenDesignMenu?.(design, anchor, opener);
  };
  const pressKey = (event: KeyboardEvent<HTMLElement>) => {
    const asksForMenu = event.key === 'ContextMenu' || (event.shiftKey && event.key === 'F10');
    if (!asksForMenu || readOnly || !onOpenDesignMenu) return;
    event.preventDefault();
    openMenu(event.target as HTMLElement);
  };
  const reportSize = () => data.onNodeSizeChange?.(id, nodeSize);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its buttons have the focus, and share this key.
    <div
      className="vostrel-design-node"
      style={{ width, height, '--dot-limit': `${Math.min(width, height) / 3}px` } as CSSProperties}
      data-selected={selected || undefined}
      data-menu-open={isContextMenuOpen || undefined}
      onKeyDown={pressKey}
    >
      <button
        ref={frame}
        type="button"
        className="vostrel-design-node__frame"
        aria-pressed={selected}
        title={design.title}
      >
        <span className="vostrel-design-node__name">{design.title}</span>
        <DesignNodeImage
          key={imageUrl}
          imageUrl={imageUrl}
          width={width}
          height={height}
          onAspect={(aspect) => {
            if (imageUrl) rememberImageAspect(imageUrl, aspect);
            setLoadedAspect(aspect);
          }}
        />
      </button>
      {selected && (
        <span className="vostrel-design-node__mark">
          <IconCheck size="64%" stroke={3} aria-hidden />
        </span>
      )}
      <div
        className="vostrel-design-node__bar nodrag nopan nowheel"
        style={{ '--design-width': `${width}px` } as CSSProperties}
      >
        <DesignNodeTitle
          design={design}
          tabIndex={tabIndex}
          readOnly={readOnly}
          onChange={data.onDesignTitleChange}
        />
        <span className="vostrel-design-node__actions">
          {onViewDetails && (
            <button
              type="button"
              className="vostrel-design-node__action"
              tabIndex={tabIndex}
              aria-label={`${t('designs.details')}: ${design.title}`}
              title={t('designs.details')}
              onClick={(event) => {
                event.stopPropagation();
                onViewDetails(design);
              }}
            >
              <IconInfoCircle size={16} aria-hidden />
            </button>
          )}
          {!readOnly && onOpenDesignMenu && (
            <button
              ref={menuButton}
              type="button"
              className="vostrel-design-node__action"
              tabIndex={tabIndex}
              aria-label={`${t('designs.contextMenu.open')}: ${design.title}`}
              title={t('designs.contextMenu.open')}
              aria-haspopup="menu"
              aria-expanded={isContextMenuOpen}
              onClick={(event) => {
                event.stopPropagation();
                openMenu(event.currentTarget, event.detail > 0 ? event : undefined);
              }}
            >
              <IconDotsVertical size={16} aria-hidden />
            </button>
          )}
        </span>
      </div>
      {!readOnly && !imageUrl && onViewDetails && (
        <button
          type="button"
          className="vostrel-design-node__upload nodrag"
          tabIndex={tabIndex}
          aria-label={`${t('designs.detail.uploadImage')}: ${design.title}`}
          onClick={(event) => {
            event.stopPropagation();
            onViewDetails(design, { uploadImage: true });
          }}
        >
          {t('designs.detail.uploadImage')}
        </button>
      )}
      {!readOnly && (
        <input
          type="range"
          className="vostrel-design-node__size nodrag nopan"
          {...NODE_SIZES}
          value={nodeSize}
          tabIndex={tabIndex}
          aria-label={`${design.title} ${t('designs.nodeSize')}`}
          onClick={(event) => event.stopPropagation()}
          onChange={(event) => setNodeSize(event.currentTarget.valueAsNumber)}
          onPointerUp={reportSize}
          onKeyUp={(event) => /^(Arrow|Page|Home|End)/.test(event.key) && reportSize()}
          // The focus may leave before the key is released.
          onBlur={() => nodeSize !== storedSize && reportSize()}
        />
      )}
      {CONNECTION_HANDLES.map((handle) => (
        <Handle
          key={handle}
          id={handle}
          type={handle.endsWith('s') ? 'source' : 'target'}
          position={sides[handle.charAt(0) as keyof typeof sides]}
          isConnectable={!readOnly}
        />
      ))}
    </div>
  );
});
