import { ComingScreen } from '../coming-screen.tsx';

export function SnapshotsPanel() {
  return <ComingScreen screen="snapshots" />;
}
