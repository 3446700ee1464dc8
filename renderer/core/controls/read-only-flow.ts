/** For a canvas that can only be looked at and clicked: the widget itself moves, joins and selects nothing. */
export const readOnlyFlow = {
  nodesDraggable: false,
  nodesConnectable: false,
  nodesFocusable: false,
  edgesFocusable: false,
  elementsSelectable: false,
} as const;
