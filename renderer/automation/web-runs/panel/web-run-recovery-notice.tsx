import type { WebRunState } from '../../../../shared/contracts/web-runs/web-run-state.ts';

type Props = {
  projectId: string;
  state: WebRunState | undefined;
  /** The state could not be read. */
  stateError: boolean;
  enabled: boolean;
};

/** Cleans up what an earlier run left on this computer. */
export function WebRunRecoveryNotice(_props: Props) {
  return null;
}
