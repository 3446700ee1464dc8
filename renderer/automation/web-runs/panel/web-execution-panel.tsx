type Props = {
  projectId: string;
  recordId: string;
  readOnly?: boolean;
  enabled?: boolean;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/** Starts web tests of a runner's record and lists those that ran. */
export function WebExecutionPanel(_props: Props) {
  return null;
}
