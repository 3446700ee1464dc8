import type { DesignCanvasProps } from './design-canvas-props.ts';

export function DesignCanvasHost(_props: DesignCanvasProps) {
  return null;
}
