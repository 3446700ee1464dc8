/*
 * Exports a memoised component without props that renders nothing.
 */
import { memo } from 'react';

export const DesignPanel = memo(function DesignPanel() {
  return null;
});
