import type { Design } from '../../core/data/designs/design-records.ts';

type Props = {
  projectId: string;
  design: Design;
  disabledReason?: string;
  /** Reads the design again; fails when that reading fails. */
  onReload: () => Promise<void>;
};

export function DesignTagInlineEditor(_props: Props) {
  return null;
}
