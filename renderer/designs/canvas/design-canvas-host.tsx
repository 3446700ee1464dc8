import { ReactFlowProvider } from '@xyflow/react';
import { DesignCanvas } from './design-canvas.tsx';
import type { DesignCanvasProps } from './design-canvas-props.ts';

/** The canvas with the provider that its nodes and lines read. */
export function DesignCanvasHost(props: DesignCanvasProps) {
  return (
    <ReactFlowProvider>
      <DesignCanvas {...props} />
    </ReactFlowProvider>
  );
}
