type Props = {
  projectId: string;
  runId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/** Follows one web test run, and reviews it when it is over. */
export function WebRunPage(_props: Props) {
  return null;
}
