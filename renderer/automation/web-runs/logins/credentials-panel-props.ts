import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';

export type CredentialField = 'username' | 'password';

export type CredentialsPanelProps = {
  projectId: string;
  recordId: string;
  environment: WebEnvironment;
  enabled: boolean;
  /** Hears of nothing as long as nobody knows which are stored. */
  onFieldsChange: (fields: CredentialField[] | undefined) => void;
  onBusyChange: (isBusy: boolean) => void;
};
