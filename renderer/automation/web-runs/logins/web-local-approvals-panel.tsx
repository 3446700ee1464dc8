import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';

type Props = {
  projectId: string;
  recordId: string;
  environment: WebEnvironment;
  enabled: boolean;
  /** Approvals can be neither read nor changed now. */
  busy?: boolean;
  onBusyChange: (isBusy: boolean) => void;
};

/** Lists the local addresses that runs in this environment may reach, and takes them back. */
export function WebLocalApprovalsPanel(_props: Props) {
  return null;
}
