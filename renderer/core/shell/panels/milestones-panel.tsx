import { ComingScreen } from '../coming-screen.tsx';

export function MilestonesPanel() {
  return <ComingScreen screen="milestones" />;
}
