/** For a canvas to look at and press on: nothing in it is moved, joined or selected by the widget itself. */
export const stillFlow = {
  nodesDraggable: false,
  nodesConnectable: false,
  nodesFocusable: false,
  edgesFocusable: false,
  elementsSelectable: false,
} as const;
