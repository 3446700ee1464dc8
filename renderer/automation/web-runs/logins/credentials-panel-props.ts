import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';

export type CredentialField = 'username' | 'password';

export type CredentialsPanelProps = {
  projectId: string;
  recordId: string;
  environment: WebEnvironment;
  enabled: boolean;
  onFieldsChange: (fields: CredentialField[]) => void;
  onBusyChange: (isBusy: boolean) => void;
};
